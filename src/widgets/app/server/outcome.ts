/** How a request ended. */
export type Outcome<Response = null> = { response: Response } | { error: unknown };

export async function outcomeOf<Response>(request: Promise<Response>): Promise<Outcome<Response>> {
  try {
    return { response: await request };
  } catch (error) {
    console.error(error);
    return { error };
  }
}

export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/** What is answered within the time, or nothing when that takes longer. */
export const inTime = <Answer>(answer: Answer | Promise<Answer>, milliseconds: number) =>
  Promise.race([answer, pause(milliseconds)]);

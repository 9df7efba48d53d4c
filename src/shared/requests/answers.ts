/** What a server's answer says: the value of its JSON, or the plain text. */
export function parseAnswer(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** Whether somebody else has answered in the server's place, as a hotspot does, with a good status. */
export const isPage = (status: number, data: unknown): boolean =>
  status < 400 && typeof data === 'string' && /^\s*</.test(data);

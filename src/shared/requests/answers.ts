/** What a server's answer says: the value of its JSON, or the plain text. */
export function parseAnswer(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** Too early, too slow or too often: the same may go well later. */
const LATER = [408, 425, 429];
/** A proxy, a gateway or a hotspot says so. */
const NOT_REACHED = [502, 503, 504, 511];
/** From here on, networks before a server have statuses of their own for one that they can't reach. */
const UNOFFICIAL = 520;

/** The server has understood, and asking again would change nothing. */
export const isRefused = (status: number): boolean =>
  status >= 400 && status < 500 && !LATER.includes(status);

/** The server itself has failed. */
export const isFaulty = (status: number): boolean =>
  status >= 500 && status < UNOFFICIAL && !NOT_REACHED.includes(status);

/** Whether the server has not done what was asked, and has said so. After any other failure nobody knows. */
export const isAnswered = (status: number): boolean => isRefused(status) || isFaulty(status);

/** Whether somebody else has answered in the server's place, as a hotspot does, with a good status. */
export const isPage = (status: number, data: unknown): boolean =>
  status < 400 && typeof data === 'string' && /^\s*</.test(data);

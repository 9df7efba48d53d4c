/** What a request of either application fails with. */
export class RequestError extends Error {
  /** 0 when no answer came. */
  readonly status: number;
  readonly data: unknown;
  constructor(status: number, data?: unknown, message = `HTTP ${status}`) {
    super(message);
    this.name = 'RequestError';
    this.status = status;
    this.data = data;
  }
}

/** Too early, too slow or too often: the same may go well later. */
const LATER = [408, 425, 429];
/** A proxy, a gateway or a hotspot says so. */
const NOT_REACHED = [502, 503, 504, 511];
/** From here on, networks before a server have statuses of their own for one that they can't reach. */
const UNOFFICIAL = 520;

/**
 * The status with which the server itself has refused or failed. Without one nobody knows whether it has done what was
 * asked.
 */
export function statusOf(error: unknown): number | undefined {
  const status = error instanceof RequestError ? error.status : 0;
  const isOwn = status >= 400 && status < UNOFFICIAL && ![...LATER, ...NOT_REACHED].includes(status);
  return isOwn ? status : undefined;
}

/** The body of the answer with which a request failed. */
export const dataOf = (error: unknown): unknown => (error instanceof RequestError ? error.data : undefined);

/** The server has not done what was asked, and has said so. */
export const isAnswer = (error: unknown): boolean => statusOf(error) !== undefined;

/** The server has understood, and asking again would change nothing. */
export const isRefusal = (error: unknown): boolean => Number(statusOf(error)) < 500;

/** What was asked for was deleted, or is kept from this user. */
export const isGone = (error: unknown): boolean =>
  [403, 404].includes(statusOf(error) ?? 0) || (error instanceof Error && isGone(error.cause));

import { header, type SipRequest } from './sipMessage.ts';

/** In seconds. The shortest is that of a FreeSWITCH as it is shipped. */
export const SHORTEST_SESSION = 120;
const LONGEST_SESSION = 1800;

function askedSeconds(request: SipRequest): number | undefined {
  const asked = /^\d+/.exec(header(request, 'session-expires'));
  return asked ? Number(asked[0]) : undefined;
}

export const asksTooShortSession = (request: SipRequest) =>
  (askedSeconds(request) ?? Infinity) < SHORTEST_SESSION;

/** A call that asks for a session timer ends unless the client refreshes it in time. */
export function createSessionTimer(expire: () => void) {
  let timer: NodeJS.Timeout | undefined;
  const stop = () => clearTimeout(timer);
  return {
    stop,
    /** Gives the headers with which the answer grants it. */
    refresh(request: SipRequest): Record<string, string> {
      stop();
      const asked = askedSeconds(request);
      if (!asked) return {};
      const seconds = Math.min(asked, LONGEST_SESSION);
      timer = setTimeout(expire, seconds * 1000);
      return { Require: 'timer', 'Session-Expires': `${seconds};refresher=uac` };
    },
  };
}

export type SessionTimer = ReturnType<typeof createSessionTimer>;

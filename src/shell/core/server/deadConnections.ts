import type { LiveSocket } from '../../../protocol/bridge.ts';
import { pause } from '../../../shared/pause.ts';
import { outliveDeadConnections } from '../../../shared/requests/deadConnections.ts';
import type { RcMessenger } from '../bridge/rcMessenger.ts';

/** In ms. A connection that lay idle when the line died may be taken first. The next try gets another. */
const ONE_TRY = 3000;
/** In ms, for the usual connections after the server has answered on a further one. */
const PATIENCE = 2 * ONE_TRY;
/** In ms. Without any answer until then, no connection counts as held. */
const LONGEST_LOOK = 30_000;
const PAUSE = 500;

async function hearServer(credentials: RequestCredentials, life: AbortSignal): Promise<void> {
  const signal = AbortSignal.any([life, AbortSignal.timeout(ONE_TRY)]);
  try {
    await fetch('/', { method: 'HEAD', cache: 'no-store', credentials, signal });
  } catch {
    life.throwIfAborted();
    await pause(PAUSE);
    await hearServer(credentials, life);
  }
}

/** Whether the server answers, but only on a further connection: browsers keep one apart for requests without cookies. */
async function areHeld(life: AbortSignal): Promise<boolean> {
  const look = new AbortController();
  const signal = AbortSignal.any([life, look.signal, AbortSignal.timeout(LONGEST_LOOK)]);
  const usual = hearServer('same-origin', signal).then(() => false);
  const further = hearServer('omit', signal)
    .then(() => pause(PATIENCE))
    .then(() => true);
  try {
    return await Promise.race([usual, further]);
  } catch {
    return false;
  } finally {
    look.abort();
  }
}

/**
 * A browser has six connections to a server. What was asked for on a line that died can hold them all for minutes after its
 * return, and code that hangs opens no screen.
 */
export function freeConnections(
  socket: Pick<LiveSocket, 'on'>,
  { send }: Pick<RcMessenger, 'send'>,
  mayEnd: () => boolean,
): void {
  const isBusyElsewhere = () => {
    let isBusy = false;
    const agreed: (() => void)[] = [];
    send('requests:end', { wait: () => void (isBusy = true), agree: (giveUp) => void agreed.push(giveUp) });
    // A frame that gave up at each look, while another saves, would never get an answer.
    if (!isBusy) for (const giveUp of agreed) giveUp();
    return isBusy;
  };
  outliveDeadConnections(socket, { areHeld, isBusyElsewhere, mayEnd });
}

import { startFrameAhead } from '../../components/embedding/inheritFrame.ts';
import { createRcWrapperService } from '../../components/embedding/rcWrapperService.ts';
import type { Ringing } from '../../core/call/signalling.ts';
import type { Shell } from '../../core/shell.ts';
import { prepareCall } from '../call/prepareCall.ts';

const PROMISING: Ringing['phase'][] = ['calling', 'ringing', 'accepted'];

/** The conference screen loads while it rings. It learns of no call and opens no device before its page is there. */
export function prepareConference(shell: Shell): void {
  const { broadcasts, callControl, line, service } = shell;
  const life = new AbortController();
  const { signal } = life;
  prepareCall(shell);
  startFrameAhead(service(createRcWrapperService).getIFrameElement('/conference'), signal);

  const forget = callControl.ringing.watch(() => {
    if (!callControl.getCallID() && !PROMISING.includes(callControl.ringing.get().phase)) life.abort();
  });
  signal.addEventListener('abort', forget);
  // What was still loading when the line broke would never open. The page of the call then loads its own.
  const stopWatching = line.isUp.watch(() => line.isUp.get() || life.abort());
  signal.addEventListener('abort', stopWatching);
  broadcasts.on('callControl:callEnded', () => life.abort(), { signal });
  // The page that joins the call has a screen, which becomes that of the call.
  broadcasts.on('callControl:serviceSessionRequested', () => life.abort(), { signal });
}

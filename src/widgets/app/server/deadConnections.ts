import type { LiveSocket } from '../../../protocol/bridge.ts';
import { giveUpQuestions, outliveDeadConnections } from '../../../shared/requests/deadConnections.ts';
import { changes } from '../../../shared/requests/openRequests.ts';
import type { ShellBridge } from '../bridge.ts';

/** The frame gives up what hangs in it, and whatever else the shell finds. */
export function freeConnections(shellBridge: Pick<ShellBridge, 'on'>, socket: Pick<LiveSocket, 'on'>): void {
  outliveDeadConnections(socket);
  shellBridge.on('requests:end', ({ wait, agree }) => {
    if (changes.size > 0) wait();
    else agree(giveUpQuestions);
  });
}

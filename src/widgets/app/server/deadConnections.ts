import type { LiveSocket } from '../../../protocol/bridge.ts';
import { giveUpQuestions, outliveDeadConnections } from '../../../shared/requests/deadConnections.ts';
import { changes } from '../../../shared/requests/openRequests.ts';
import type { ShellBridge } from '../bridge.ts';

/** Gives up requests that hang after a lost line, by itself and when the shell asks for it. */
export function freeConnections(shellBridge: Pick<ShellBridge, 'on'>, socket: Pick<LiveSocket, 'on'>): void {
  outliveDeadConnections(socket);
  shellBridge.on('requests:end', ({ wait, agree }) => {
    if (changes.size > 0) wait();
    else agree(giveUpQuestions);
  });
}

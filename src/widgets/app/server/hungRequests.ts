import type { LiveSocket } from '../../../protocol/bridge.ts';
import {
  afterLoss,
  canEndRequests,
  endRequests,
  giveUpQuestions,
  isCodeHung,
} from '../../../shared/requests/endRequests.ts';
import { changes } from '../../../shared/requests/underWay.ts';
import type { ShellBridge } from '../bridge.ts';

/** Gives up what a lost line has left hanging: code of the frame's own, and whatever else the shell finds. */
export function endHungRequests(shellBridge: Pick<ShellBridge, 'on'>, socket: Pick<LiveSocket, 'on'>): void {
  if (canEndRequests()) {
    afterLoss(socket, async (life) => {
      if (await isCodeHung()) await endRequests(life);
    });
  }
  shellBridge.on('requests:end', ({ wait, agree }) => {
    if (changes.size > 0) wait();
    else agree(giveUpQuestions);
  });
}

import { hasUpdateSource } from '../hostFacts.ts';
import type { Run } from '../run.ts';

/** Nothing is asked: apps are updated by their own source, and a browser gets what is new with its page. */
export async function testUpdates({ isFull, send, tell }: Run): Promise<void> {
  if (isFull) send('RUN_UP')();
  if (isFull) tell('running', 'feature.connectiontest.case.up.status.run');
  if (hasUpdateSource(navigator.userAgent)) {
    tell('success', 'feature.connectiontest.case.up.status.success');
  } else {
    tell('information', 'feature.connectiontest.case.up.status.default');
  }
  send('CHECK_UPDATE')();
  send('UP_STATUS')(1);
  send('UP_PROGRESS')(100);
  send('UP_DONE')();
}

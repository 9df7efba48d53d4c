import { createConference } from '../conference.ts';
import { videoSender } from '../members.ts';
import { isAvailable } from '../overlay/controlInputs.ts';
import type { ToolbarEntry } from '../toolbar/toolbarEntry.ts';
import { createSnapshots } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

export const snapshotEntry: ToolbarEntry = {
  id: 'snapshot',
  label: 'conference.additional-buttons.ariaLabel.snapshot',
  isFirst: true,
  look: ({ call, features, service }) =>
    isAvailable(features, 'SNAPSHOT') &&
    videoSender(call) &&
    service(createSnapshotService).canTakeStreamSnapshot()
      ? { icon: 'snapshot', text: 'conference.additional-buttons.snapshot', skill: 'publish_snapshot' }
      : undefined,
  press: ({ service }) => service(createSnapshots).onTakeSnapshot(),
  follows: ({ service }) => [service(createConference).mediaStreams],
};

import { holdsSkill } from '../../../../shared/rules/permissions.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { arEntry } from '../ar/arEntry.ts';
import { desktopRecordingEntry } from '../desktop/desktopRecordingEntry.ts';
import { flashlightEntry, sendersFlashlightEntry } from '../flashlight/flashlightEntries.ts';
import type { ControlInputs } from '../overlay/controlInputs.ts';
import { recordingEntry } from '../recording/recordingEntry.ts';
import { snapshotEntry } from '../snapshots/snapshotEntry.ts';
import { handEntry, joinCadViewerEntry } from './callEntries.ts';
import { cameraEntry, microphoneEntry, screenEntry } from './deviceEntries.ts';
import type { Look, ToolbarEntry } from './toolbarEntry.ts';

/**
 * The buttons before the one that hangs up, in their order: hand, microphone, camera, recording, flashlight, the
 * sender's flashlight, snapshot, 3D viewer, desktop recording, screen, AR.
 */
const toolbarEntries: ToolbarEntry[] = [
  handEntry,
  microphoneEntry,
  cameraEntry,
  recordingEntry,
  flashlightEntry,
  sendersFlashlightEntry,
  snapshotEntry,
  joinCadViewerEntry,
  desktopRecordingEntry,
  screenEntry,
  arEntry,
];

export type OfferedEntry = ToolbarEntry & Look;

/** The entries that the member may use now. */
export const offeredEntries = (inputs: ControlInputs): OfferedEntry[] =>
  toolbarEntries.flatMap((entry) => {
    const look = entry.look(inputs);
    const isOffered = look && (!look.skill || holdsSkill(look.skill, inputs.currentParticipant));
    return isOffered ? { ...entry, ...look } : [];
  });

/**
 * Calls `tell` when an entry may look different although the store is the same, until the returned function is called.
 */
export function watchEntries(widgets: Widgets, tell: () => void): () => void {
  const followed = toolbarEntries.flatMap((entry) => entry.follows?.(widgets) ?? []);
  const ends = followed.map(({ watch }) => watch(tell));
  return () => ends.forEach((end) => end());
}

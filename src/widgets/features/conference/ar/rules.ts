import type { WidgetsState } from '../../../app/store/store.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { arSlice } from './arSlice.ts';

/** The member who runs the AR view. Servers write "nobody" as null, or as an empty record. */
export function arParticipant(state: WidgetsState) {
  const { activeParticipant } = arSlice.of(state);
  return activeParticipant?.id ? activeParticipant : undefined;
}

/** Whether this client runs the AR view. */
export const isActiveParticipant = (state: WidgetsState): boolean =>
  arParticipant(state)?.id === conferenceSlice.of(state).currentParticipant.id;

/**
 * Whether this client's AR view has been started and doesn't run yet. A switch of camera or microphone would now
 * compete with it for the devices.
 */
export function isArUnderWay(state: WidgetsState): boolean {
  const { isStartingAR, status } = arSlice.of(state);
  return isStartingAR || (status === 'starting' && isActiveParticipant(state));
}

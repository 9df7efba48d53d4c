import type { WidgetsState } from '../../../app/store/store.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { arSlice } from './arSlice.ts';

/** The member who runs the AR view. Servers write "nobody" as null, or as an empty record. */
export function arParticipant(state: WidgetsState) {
  const { activeParticipant } = arSlice.of(state);
  return activeParticipant?.id ? activeParticipant : undefined;
}

/** This client runs the AR view. */
export const isActiveParticipant = (state: WidgetsState): boolean =>
  arParticipant(state)?.id === conferenceSlice.of(state).currentParticipant.id;

/** From the press until the own AR view runs: a switch of camera or microphone now would fight it for the devices. */
export function isArUnderWay(state: WidgetsState): boolean {
  const { isStartingAR, status } = arSlice.of(state);
  return isStartingAR || (status === 'starting' && isActiveParticipant(state));
}

import type { SchedulingConfig } from '../../../src/protocol/sessions.ts';
import { USUAL_LENGTHS } from '../../../src/shared/rules/callLength.ts';

/** The customer's client joins a call to its own number at once and with its camera on. */
export const CONFIG: SchedulingConfig = {
  scheduling: USUAL_LENGTHS,
  join: {
    snpwMediaPreferences: { audioMuted: false, videoMuted: false },
    numParticipantsAudioShouldBeMuted: 0,
    snpwAutoJoinEnabed: true,
  },
};

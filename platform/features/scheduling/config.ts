import type { SchedulingConfig } from '../../../src/protocol/sessions.ts';

/** The customer's client joins a call to its own number at once and with its camera on. */
export const CONFIG: SchedulingConfig = {
  scheduling: { timeSpanInMinutesCallDuration: 60, timeSpanInMinutesCallMinDuration: 5 },
  join: {
    snpwMediaPreferences: { audioMuted: false, videoMuted: false },
    numParticipantsAudioShouldBeMuted: 0,
    snpwAutoJoinEnabed: true,
  },
};

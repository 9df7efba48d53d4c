/*
 * Turns the state of the connection test into a progress, a finished flag and a grade for each
 * card, and into one overall percentage. Each card reads its own slice of the state, and
 * `overallProgress` goes through the same readers, so a new card counts there too.
 */
import type { TextKey } from '../../app/translations.ts';
import type { StepId } from './connectionTest.ts';
import type { ConnectionTestState } from './connectionTestSlice.ts';

export type Outcome = 'good' | 'fair' | 'bad';

interface Card {
  id: StepId;
  title: TextKey;
  /**
   * The outcome is graded even while `isDone` is false, so it means something only afterwards.
   */
  read(state: ConnectionTestState): { progress: number; isDone: boolean; outcome: Outcome };
}

/** The outcome by the number of checks that passed. */
const grade = (passed: number, good: number, fair = good): Outcome =>
  passed >= good ? 'good' : passed >= fair ? 'fair' : 'bad';

/** The tests that can also run alone. */
export const CARDS: Card[] = [
  {
    id: 'CAM',
    title: 'feature.connectiontest.case.camera',
    read: ({ Cam }) => ({
      progress: Cam.progressCam,
      isDone: Cam.camDone,
      outcome: grade(Cam.camStatus, 2, 1),
    }),
  },
  {
    id: 'MIC',
    title: 'feature.connectiontest.case.microphone',
    // Without a third argument `fair` equals `good`, so this is either good or bad.
    read: ({ Mic }) => ({
      progress: Mic.progressMic,
      isDone: Mic.micDone,
      outcome: grade(Number(Mic.checkMic), 1),
    }),
  },
  {
    id: 'APP',
    title: 'feature.connectiontest.case.app',
    read: ({ App }) => ({
      progress: App.appProgress,
      isDone: App.appDone,
      outcome: grade(App.appStatus, 2, 1),
    }),
  },
  {
    id: 'UP',
    title: 'feature.connectiontest.case.up',
    read: ({ Up }) => ({ progress: Up.upProgress, isDone: Up.upDone, outcome: grade(Up.upStatus, 1) }),
  },
  {
    id: 'RTC',
    title: 'feature.connectiontest.case.rtc',
    // Nine or more are good, five to eight fair, fewer bad.
    read: ({ Rtc }) => ({
      progress: Rtc.rtcProgress,
      isDone: Rtc.rtcDone,
      outcome: grade(Rtc.rtcStatus, 9, 5),
    }),
  },
];

/** In percent. Before the first camera was tried, nothing has begun. */
export function overallProgress(state: ConnectionTestState): number {
  if (state.Cam.progressCam <= 1) return 0;
  // A plain mean: 100, 50 and three zeros give 30.
  return CARDS.reduce((sum, { read }) => sum + read(state).progress, 0) / CARDS.length;
}

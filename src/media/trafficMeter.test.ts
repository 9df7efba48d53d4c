/*
 * Feeds made-up reports to the traffic meter and checks its verdicts look by look.
 */
import { expect, it } from 'vitest';

import { createTrafficMeter } from './trafficMeter.ts';

const report = (bytesReceived: number, totalAudioEnergy = 0) =>
  new Map<string, object>([
    ['t', { type: 'transport', bytesReceived, bytesSent: 0 }],
    ['s', { type: 'media-source', kind: 'audio', totalAudioEnergy }],
  ]) as unknown as RTCStatsReport;

it('calls a connection alive when two of the last three looks saw bytes flow, and dead when none did', () => {
  const read = createTrafficMeter();
  // The changes are 10, 0, 10, 0, 0, 0: the third look sees two rises, the next two see one and
  // keep the verdict.
  const verdicts = [10, 10, 20, 20, 20, 20].map((bytes) => read(report(bytes)).isConnected);
  expect(verdicts).toEqual([false, false, true, true, true, false]);
});

it('hears when the person talks', () => {
  const read = createTrafficMeter();
  // Rises of 0.004 and 0.095 reach the threshold; 0.001 doesn't.
  const talking = [0, 0.004, 0.005, 0.1].map((energy) => read(report(1, energy)).thresholdReached);
  expect(talking).toEqual([false, true, false, true]);
});

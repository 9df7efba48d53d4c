const TALKING_THRESHOLD = 0.004;
const HISTORY = 3;

export interface Traffic {
  /** Media flows. */
  isConnected: boolean;
  /** The person at this microphone is talking. */
  thresholdReached: boolean;
}

interface StatisticsEntry {
  type: string;
  kind?: string;
  totalAudioEnergy?: number;
  bytesReceived?: number;
  bytesSent?: number;
}

/** Judges a connection by how its statistics change from one look to the next. */
export function createTrafficMeter() {
  let energy = 0;
  let bytes = 0;
  let isConnected = false;
  let deltas: number[] = [];

  return (report: Pick<RTCStatsReport, 'values'>): Traffic => {
    const entries = [...report.values()] as StatisticsEntry[];

    const source = entries.find(({ type, kind }) => type === 'media-source' && kind === 'audio');
    const energyNow = source?.totalAudioEnergy ?? energy;
    const thresholdReached = energyNow - energy >= TALKING_THRESHOLD;
    energy = energyNow;

    const bytesNow = entries
      .filter(({ type }) => type === 'transport')
      .reduce((sum, { bytesReceived = 0, bytesSent = 0 }) => sum + bytesReceived + bytesSent, 0);
    deltas = [...deltas, bytesNow - bytes].slice(-HISTORY);
    bytes = bytesNow;
    if (deltas.length === HISTORY) {
      const rises = deltas.filter((delta) => delta > 0).length;
      // One rise of three proves neither: the former verdict stays.
      if (rises !== 1) isConnected = rises > 1;
    }
    return { isConnected, thresholdReached };
  };
}

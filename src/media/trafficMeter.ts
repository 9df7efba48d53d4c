const TALKING_THRESHOLD = 0.004;
const HISTORY = 3;

export interface Traffic {
  /** Media flows. */
  isConnected: boolean;
  /** The person at this microphone is talking. */
  thresholdReached: boolean;
}

export const NO_TRAFFIC: Traffic = { isConnected: false, thresholdReached: false };

/** What a connection has counted since its start. */
interface Reading {
  energy?: number;
  bytes: number;
  /** The host vouches for the connection, whatever flows. */
  isComplete?: boolean;
}

interface StatisticsEntry {
  type: string;
  kind?: string;
  totalAudioEnergy?: number;
  bytesReceived?: number;
  bytesSent?: number;
}

/** Judges a connection by how its sums change from one look to the next. */
export function createTrafficJudge() {
  let energy = 0;
  let bytes = 0;
  let isConnected = false;
  let deltas: number[] = [];

  return ({ energy: energyNow = energy, bytes: bytesNow, isComplete = false }: Reading): Traffic => {
    const thresholdReached = energyNow - energy >= TALKING_THRESHOLD;
    energy = energyNow;
    deltas = [...deltas, bytesNow - bytes].slice(-HISTORY);
    bytes = bytesNow;
    if (deltas.length < HISTORY) return { isConnected, thresholdReached };
    const rises = deltas.filter((delta) => delta > 0).length;
    // One rise of three proves neither flow nor standstill: the verdict stays.
    if (rises !== 1) isConnected = rises > 1;
    return { isConnected: isConnected || isComplete, thresholdReached };
  };
}

/** The same, from a browser's statistics. */
export function createTrafficMeter() {
  const judge = createTrafficJudge();
  return (report: Pick<RTCStatsReport, 'values'>): Traffic => {
    const entries = [...report.values()] as StatisticsEntry[];
    return judge({
      energy: entries.find(({ type, kind }) => type === 'media-source' && kind === 'audio')?.totalAudioEnergy,
      bytes: entries
        .filter(({ type }) => type === 'transport')
        .reduce((sum, { bytesReceived = 0, bytesSent = 0 }) => sum + bytesReceived + bytesSent, 0),
    });
  };
}

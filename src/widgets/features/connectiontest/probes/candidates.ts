/**
 * Lets the browser look for its ways to others, and tells of each candidate line. Resolves at the end of the search:
 * true when no server refused or stayed silent.
 */
async function search(
  iceServers: RTCIceServer[],
  tell: (line: string) => void,
  signal: AbortSignal,
): Promise<boolean> {
  const connection = new RTCPeerConnection({ iceServers });
  signal.addEventListener('abort', () => connection.close());
  let isClean = true;
  connection.addEventListener('icecandidateerror', () => (isClean = false));
  const ended = new Promise<void>((resolve) =>
    connection.addEventListener('icecandidate', ({ candidate }) => {
      if (candidate?.candidate) tell(candidate.candidate);
      else if (!candidate) resolve();
    }),
  );
  connection.createDataChannel('');
  await connection.setLocalDescription(await connection.createOffer());
  await ended;
  return isClean;
}

/** Whether a TURN server relays for this device. */
export const findsRelay = (turn: RTCIceServer, signal: AbortSignal): Promise<boolean> =>
  new Promise((resolve, reject) => {
    const tell = (line: string) => line.includes('typ relay') && resolve(true);
    search([turn], tell, signal).then(() => resolve(false), reject);
  });

/**
 * Whether a STUN server answers. One that sees this device under its own address adds no candidate: then a search that
 * ends without trouble is the sign.
 */
export const findsOwnAddress = (stun: RTCIceServer, signal: AbortSignal): Promise<boolean> =>
  new Promise((resolve, reject) => {
    let hasFound = false;
    const tell = (line: string) => {
      hasFound = true;
      if (line.includes('typ srflx')) resolve(true);
    };
    search([stun], tell, signal).then((isClean) => resolve(isClean && hasFound), reject);
  });

/** Adds to `found`, which holds what there is also when the search takes too long. */
export const listCandidates = (iceServers: RTCIceServer[], found: string[], signal: AbortSignal) =>
  search(iceServers, (line) => found.push(line), signal);

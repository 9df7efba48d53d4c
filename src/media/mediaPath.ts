/** How long a connection may stay in a state, in ms. Browsers take up to half a minute to call it failed. */
const PATIENCE: Partial<Record<RTCPeerConnectionState | RTCIceConnectionState, number>> = {
  new: 10_000,
  connecting: 10_000,
  checking: 10_000,
  disconnected: 2000,
  failed: 2000,
};

/** The iOS app's connections tell only the second, and name the state as ICE does. */
const CHANGES = ['connectionstatechange', 'iceconnectionstatechange'];

/** Resolves once sound and picture get through. */
export const untilMediaPath = (connection: RTCPeerConnection): Promise<void> =>
  new Promise((resolve) => {
    const look = () => ['connected', 'completed'].includes(connection.connectionState) && resolve();
    for (const change of CHANGES) connection.addEventListener(change, look);
    look();
  });

/** Tells when sound and picture no longer get through, or never did, until the returned function is called. */
export function watchMediaPath(connection: RTCPeerConnection, onLost: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let state: RTCPeerConnectionState | undefined;
  const look = () => {
    if (connection.connectionState === state) return;
    state = connection.connectionState;
    clearTimeout(timer);
    const patience = PATIENCE[state];
    if (patience !== undefined) timer = setTimeout(onLost, patience);
  };
  for (const change of CHANGES) connection.addEventListener(change, look);
  look();
  return () => {
    clearTimeout(timer);
    for (const change of CHANGES) connection.removeEventListener(change, look);
  };
}

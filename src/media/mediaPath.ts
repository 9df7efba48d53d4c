/** How long a connection may stay in a state, in ms. Browsers take up to half a minute to call it failed. */
const PATIENCE: Partial<Record<RTCPeerConnectionState, number>> = {
  new: 10_000,
  connecting: 10_000,
  disconnected: 2000,
  failed: 2000,
};

/** Tells when sound and picture no longer get through, or never did, until the returned function is called. */
export function watchMediaPath(connection: RTCPeerConnection, onLost: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(timer);
    const patience = PATIENCE[connection.connectionState];
    if (patience !== undefined) timer = setTimeout(onLost, patience);
  };
  connection.addEventListener('connectionstatechange', look);
  look();
  return () => {
    clearTimeout(timer);
    connection.removeEventListener('connectionstatechange', look);
  };
}

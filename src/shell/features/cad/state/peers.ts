export interface Size {
  width: number;
  height: number;
}

/** Another member whose viewer is open. It tells the size of its canvas once its model is loaded. */
export type Peer = { id: string; rdy: false } | ({ id: string; rdy: true } & Size);

export const isWaitingForPartner = (peers: readonly Peer[]) => peers.some(({ rdy }) => !rdy);

/** The width of the centred band that every member sees of this window; none when they see all of it. */
export function sharedBand(peers: readonly Peer[], window: Size) {
  const widths = peers.flatMap((peer) => (peer.rdy ? [(window.height / peer.height) * peer.width] : []));
  const band = Math.min(...widths);
  return band < window.width ? band : undefined;
}

export const withoutPeer = (peers: readonly Peer[], id: string) => peers.filter((peer) => peer.id !== id);

export const withPeer = (peers: readonly Peer[], peer: Peer) => [...withoutPeer(peers, peer.id), peer];

export const withPeerSize = (peers: readonly Peer[], id: string, { width, height }: Size) =>
  peers.map((peer) => (peer.id === id && peer.rdy ? { ...peer, width, height } : peer));

import { networkInterfaces } from 'node:os';

import { initLogger, PeerConnection, type Track } from 'node-datachannel';

import { formatPlainOffer, parseTransport, type Offer, type Transport } from './sdp.ts';

const READY_MS = 3000;

/** The encrypted connection over which one call's sound or picture travels. */
export interface MediaLink {
  /** The name (ICE ufrag) of the browser's end: another one would be another connection. */
  peer: string;
  transport: Transport;
  send(packet: Buffer): void;
  close(): void;
}

interface LinkEvents {
  opened(): void;
  received(packet: Buffer): void;
  failed(): void;
}

initLogger('Fatal', () => {});

/** The library's clean-up reaches for every track there ever was, and crashes on a collected one. */
const everyTrack: Track[] = [];

/** Apart from the call, so that a kept track holds nothing of a call that is over. */
function listen(track: Track, listener: { events: LinkEvents | null }) {
  everyTrack.push(track);
  track.onOpen(() => listener.events?.opened());
  track.onMessage((packet) => listener.events?.received(packet));
}

export function openMediaLink(offer: Offer, events: LinkEvents): Promise<MediaLink> {
  const connection = new PeerConnection('call', {
    iceServers: [],
    ...(isOffline() ? { bindAddress: '127.0.0.1' } : {}),
  });
  const listener: { events: LinkEvents | null } = { events };
  let track: Track | null = null;

  const link = {
    send(packet: Buffer) {
      try {
        if (track?.isOpen()) track.sendMessageBinary(packet);
      } catch {
        // The track has just closed. Its state change ends the call.
      }
    },
    close() {
      track = null;
      listener.events = null;
      connection.close();
    },
  };

  return new Promise((resolve, reject) => {
    const fail = (reason: unknown) => {
      clearTimeout(limit);
      link.close();
      reject(reason instanceof Error ? reason : new Error(String(reason)));
    };
    const limit = setTimeout(() => fail('No address for media'), READY_MS);

    connection.onTrack((arrived) => {
      track = arrived;
      listen(arrived, listener);
    });
    connection.onStateChange((state) => {
      if (state === 'failed') listener.events?.failed();
    });
    connection.onGatheringStateChange((state) => {
      if (state !== 'complete') return;
      const answer = connection.localDescription()?.sdp ?? '';
      const transport = parseTransport(answer.split('\r\n'));
      if (!transport) return;
      clearTimeout(limit);
      resolve({ ...link, transport, peer: offer.transport.ufrag });
    });
    try {
      connection.setRemoteDescription(formatPlainOffer(offer), 'offer');
    } catch (reason) {
      fail(reason);
    }
  });
}

/** Without a network the library finds no address by itself, though a browser on this machine could come. */
function isOffline(): boolean {
  return Object.values(networkInterfaces()).every((addresses) =>
    addresses?.every(({ internal }) => internal),
  );
}

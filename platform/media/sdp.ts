/*
 * Reads a browser's SDP offer and writes the descriptions that follow from it. `parseOffer`
 * settles on one media section, its codecs and its transport, and both writers work from that
 * result: the plain offer sets up the native connection, and the answer goes back to the browser
 * with the transport which that connection reported. The two share the helpers for the media and
 * transport lines, so what they say of a codec agrees.
 */
import { LEAST_RATE } from './watcherLine.ts';

export type MediaKind = 'audio' | 'video';
export type CodecName = 'PCMU' | 'PCMA' | 'VP8' | 'VP9' | 'H264';

export interface Codec {
  name: CodecName;
  payloadType: number;
  /** The codec's form and bitrates, as the answer names them. */
  format: string;
}

export interface Transport {
  ufrag: string;
  password: string;
  fingerprint: string;
  setup: string;
  candidates: string[];
}

/** One call carries one kind of media: the first section that this server can serve. */
export interface Offer {
  kind: MediaKind;
  /** The codecs that this server can pass on, the best first. */
  codecs: Codec[];
  /**
   * Seen from the browser: it is the one that sends or receives.
   */
  sends: boolean;
  receives: boolean;
  transport: Transport;
  /**
   * All sections in the order of the offer, also those turned down, because the answer has to
   * match them one by one. `accepted` is the index of the one served.
   */
  sections: { line: string; mid: string }[];
  accepted: number;
}

const MOST_SECTIONS = 8;
/** All that RTP can tell apart. */
const PAYLOAD_TYPES = new Set(Array.from({ length: 128 }, (_, type) => String(type)));

const clockRates: Record<MediaKind, number> = { audio: 8000, video: 90_000 };

/**
 * The order is the preference. `fixedType` serves offers that name a type without an rtpmap line,
 * and all parts of `form` have to occur in the fmtp line.
 */
const servedCodecs: Record<MediaKind, { name: CodecName; fixedType?: string; form?: string[] }[]> = {
  audio: [
    { name: 'PCMU', fixedType: '0' },
    { name: 'PCMA', fixedType: '8' },
  ],
  video: [
    { name: 'VP8' },
    { name: 'VP9', form: ['profile-id=0'] },
    { name: 'H264', form: ['packetization-mode=1', 'profile-level-id=42e01f'] },
  ],
};

/**
 * Gives null if no section can be served, or if there are more than eight.
 */
export function parseOffer(sdp: string): Offer | null {
  // The lookahead splits before each "m=" without consuming it, so every section keeps its first
  // line. What precedes them applies to the whole session.
  const [session = [], ...media] = sdp.split(/\r?\n(?=m=)/).map((section) => section.split(/\r?\n/));
  if (media.length > MOST_SECTIONS) return null;
  const sections = media.map((lines) => ({
    line: lines[0] ?? '',
    mid: valueOf(lines, 'a=mid:'),
  }));

  for (const [accepted, lines] of media.entries()) {
    // Of "m=video 9 UDP/TLS/RTP/SAVPF 96 97" this takes "video", "9" and the types, and skips the
    // protocol.
    const [kind, port, , ...payloadTypes] = (lines[0] ?? '').slice(2).trim().split(/\s+/);
    if ((kind !== 'audio' && kind !== 'video') || port === '0') continue;
    const codecs = findCodecs(kind, payloadTypes, lines);
    // The section's lines go first, so that its own values win over those of the session.
    const transport = parseTransport([...lines, ...session]);
    if (codecs.length === 0 || !transport) continue;
    // Without any direction line both ways are open, which is the default in SDP.
    const says = (...directions: string[]) =>
      directions.some((direction) => lines.includes(`a=${direction}`));
    return {
      kind,
      codecs,
      sends: !says('recvonly', 'inactive'),
      receives: !says('sendonly', 'inactive'),
      transport,
      sections,
      accepted,
    };
  }
  return null;
}

/**
 * Serves for the browser's offer and for the native library's own description alike. Without name,
 * password or fingerprint no encrypted connection can come about, hence null; a missing setup
 * leaves the role open.
 */
export function parseTransport(lines: string[]): Transport | null {
  const ufrag = valueOf(lines, 'a=ice-ufrag:');
  const password = valueOf(lines, 'a=ice-pwd:');
  const fingerprint = valueOf(lines, 'a=fingerprint:');
  const setup = valueOf(lines, 'a=setup:') || 'actpass';
  const candidates = lines.filter((line) => line.startsWith('a=candidate:'));
  return ufrag && password && fingerprint ? { ufrag, password, fingerprint, setup, candidates } : null;
}

function valueOf(lines: string[], prefix: string): string {
  const line = lines.find((line) => line.startsWith(prefix));
  return line?.slice(prefix.length).trim() ?? '';
}

/**
 * Maps "a=rtpmap:96 VP8/90000" to "96" and "VP8/90000". If a type occurs twice, the last line
 * wins.
 */
function valuesByType(lines: string[], prefix: string): Map<string, string> {
  const values = new Map<string, string>();
  for (const line of lines.filter((line) => line.startsWith(prefix))) {
    const gap = line.indexOf(' ');
    values.set(line.slice(prefix.length, gap), line.slice(gap).trim());
  }
  return values;
}

/** Only the m= line counts: a client that strikes a codec may leave its other lines behind. */
function findCodecs(kind: MediaKind, payloadTypes: string[], lines: string[]): Codec[] {
  // Leaves at most 128 types, however long the m= line is, which bounds the search below.
  const types = [...new Set(payloadTypes)].filter((type) => PAYLOAD_TYPES.has(type));
  const codecs = valuesByType(lines, 'a=rtpmap:');
  const formats = valuesByType(lines, 'a=fmtp:');
  return servedCodecs[kind].flatMap(({ name, fixedType, form = [] }) => {
    // Takes the first fitting type in the order of the m= line, so each codec appears once at
    // most. An rtpmap line outweighs the fixed number: type 0 mapped to something else isn't PCMU.
    const type = types.find((type) => {
      const codec = codecs.get(type)?.toUpperCase();
      const format = formats.get(type) ?? '';
      return (
        (codec ? codec.startsWith(`${name}/${clockRates[kind]}`) : type === fixedType) &&
        form.every((part) => format.includes(part))
      );
    });
    if (type === undefined) return [];
    // A browser sends no less than the least bitrate of the answer, whatever the watchers can take.
    const format = (formats.get(type) ?? '').replace(/(?<=x-google-min-bitrate=)\d+/, `${LEAST_RATE / 1000}`);
    return [{ name, payloadType: Number(type), format }];
  });
}

/**
 * The offer as the native library sees it. It always sends and receives, so that a call that is
 * held and resumed needs no new connection, and names no candidates: the browser comes to us.
 */
export function formatPlainOffer(offer: Offer): string {
  const { ufrag, password, fingerprint, setup } = offer.transport;
  // One codec is enough here, as the real choice is in the answer to the browser.
  return formatDescription(1, acceptedMid(offer), [
    ...formatMedia(offer, offer.codecs.slice(0, 1), 'sendrecv'),
    ...formatTransport({ ufrag, password, fingerprint, setup, candidates: [] }),
  ]);
}

export function formatAnswer(
  offer: Offer,
  own: { transport: Transport; ssrc: number; version: number },
): string {
  // The mirror image of the offer: a browser that only sends ("sendonly") is told "recvonly".
  const direction = offer.receives
    ? offer.sends
      ? 'sendrecv'
      : 'sendonly'
    : offer.sends
      ? 'recvonly'
      : 'inactive';
  const lines = offer.sections.flatMap(({ line, mid }, index) => {
    if (index !== offer.accepted) {
      // Port 0 turns a section down but keeps its place: "m=audio 9 …" becomes "m=audio 0 …".
      return [line.replace(/^(m=\S+) \S+/, '$1 0'), 'c=IN IP4 0.0.0.0', `a=mid:${mid}`, 'a=inactive'];
    }
    return [
      ...formatMedia(offer, offer.codecs, direction),
      ...formatTransport(own.transport),
      'a=end-of-candidates',
      `a=msid:room ${offer.kind}`,
      `a=ssrc:${own.ssrc} cname:room`,
    ];
  });
  return formatDescription(own.version, acceptedMid(offer), lines);
}

function acceptedMid(offer: Offer): string {
  // An absent mid is an empty string, so `||` is needed where `??` would let it through.
  return offer.sections[offer.accepted]?.mid || '0';
}

function formatDescription(version: number, mid: string, lines: string[]): string {
  return [
    'v=0',
    `o=- 1 ${version} IN IP4 127.0.0.1`,
    's=-',
    't=0 0',
    `a=group:BUNDLE ${mid}`,
    ...lines,
    '',
  ].join('\r\n');
}

/**
 * The format comes back as `findCodecs` left it, with the lowered least bitrate. Video also allows
 * the browser the feedback that `parseFeedback` understands: lost packets, key frame wishes and
 * bitrate estimates.
 */
function formatMedia(offer: Offer, codecs: Codec[], direction: string): string[] {
  const types = codecs.map(({ payloadType }) => payloadType).join(' ');
  return [
    `m=${offer.kind} 9 UDP/TLS/RTP/SAVPF ${types}`,
    'c=IN IP4 0.0.0.0',
    `a=mid:${acceptedMid(offer)}`,
    `a=${direction}`,
    'a=rtcp-mux',
    ...codecs.flatMap(({ name, payloadType, format }) => [
      `a=rtpmap:${payloadType} ${name}/${clockRates[offer.kind]}`,
      ...(format ? [`a=fmtp:${payloadType} ${format}`] : []),
      ...(offer.kind === 'video'
        ? ['nack', 'nack pli', 'goog-remb'].map((what) => `a=rtcp-fb:${payloadType} ${what}`)
        : []),
    ]),
  ];
}

function formatTransport({ ufrag, password, fingerprint, setup, candidates }: Transport): string[] {
  return [
    `a=ice-ufrag:${ufrag}`,
    `a=ice-pwd:${password}`,
    `a=fingerprint:${fingerprint}`,
    `a=setup:${setup}`,
    ...candidates,
  ];
}

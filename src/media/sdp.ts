import { SIPQualityController, type Bitrates } from './bitrates.ts';

const LINE_END = '\r\n';

/** The first line from `start` up to `end` (-1: the last) that begins with `prefix` and contains `substring`. */
function findLineInRange(
  lines: string[],
  start: number,
  end: number,
  prefix: string,
  substring = '',
): number | null {
  const wanted = substring.toLowerCase();
  const stop = end === -1 ? lines.length : end;
  for (let index = start; index < stop; index++) {
    const line = lines[index]!;
    if (line.startsWith(prefix) && line.toLowerCase().includes(wanted)) return index;
  }
  return null;
}

export function findLine(lines: string[], prefix: string, substring?: string): number | null {
  return findLineInRange(lines, 0, -1, prefix, substring);
}

export function getCodecPayloadType(line: string): string | null {
  return /a=rtpmap:(\d+) \w+\/\d+/.exec(line)?.[1] ?? null;
}

function hasVideo(description: string): boolean {
  return description.includes('m=video');
}

function dropFormats(description: string, payloadTypes: string[]): string {
  return description.replace(/^m=video.*$/m, (line) =>
    line
      .trimEnd()
      .split(' ')
      .filter((token, index) => index < 3 || !payloadTypes.includes(token))
      .join(' ')
      .concat(line.endsWith('\r') ? '\r' : ''),
  );
}

function payloadTypesOf(description: string, codec: string): string[] {
  return [...description.matchAll(/^a=rtpmap:(\d+) (\w+)\/90000/gm)]
    .filter((match) => match[2] === codec)
    .map((match) => match[1]!);
}

/** The description without any trace of the codec, its retransmission formats included. */
export function excludeVideoCodec(description: string, codec: string): string {
  const payloadTypes = payloadTypesOf(description, codec);
  if (!payloadTypes.length) return description;
  const retransmissions = [...description.matchAll(/^a=fmtp:(\d+) apt=(\d+)\r?$/gm)]
    .filter((match) => payloadTypes.includes(match[2]!))
    .map((match) => match[1]!);
  const dropped = [...payloadTypes, ...retransmissions];
  const lines = description.split(LINE_END).filter((line) => {
    const payloadType = /^a=(?:rtpmap|rtcp-fb|fmtp):(\d+) /.exec(line)?.[1];
    return !payloadType || !dropped.includes(payloadType);
  });
  return dropFormats(lines.join(LINE_END), dropped);
}

/** The lighter form: the codec's own lines stay, and so do its retransmission formats. */
export const dropCodecFormats = (description: string, codec: string): string =>
  dropFormats(description, payloadTypesOf(description, codec));

/** A video section says what it does: the first "sendrecv" becomes "sendonly" or "recvonly". */
export function rewriteDirection(description: string, isSending: boolean): string {
  if (!hasVideo(description)) return description;
  return description.replace('sendrecv', isSending ? 'sendonly' : 'recvonly');
}

/** Drops the candidates that only name a host of the own network, when there are others. */
export function dropLocalCandidates(description: string): string {
  if (!/typ (relay|srflx)/.test(description)) return description;
  return description
    .split('\n')
    .filter((line) => !line.includes('.local'))
    .join('\n');
}

/** The bandwidth line goes below the first of `sections` that there is. */
function writeBitrates(description: string, bitrates: Partial<Bitrates>, sections: string[]): string {
  const lines = description.split(LINE_END);
  const codecLine = findLine(lines, 'a=rtpmap', 'VP8/90000');
  const payloadType = codecLine === null ? null : getCodecPayloadType(lines[codecLine]!);
  if (codecLine === null || !payloadType) return description;

  if (findLine(lines, `a=fmtp:${payloadType} `) === null) {
    const limits = Object.entries(bitrates).map(([name, rate]) => `x-google-${name}-bitrate=${rate || 228}`);
    lines[codecLine] += `${LINE_END}a=fmtp:${payloadType} ${limits.join('; ')}`;
  }
  const bandwidth = findLine(lines, 'b=AS:');
  const section = sections.map((prefix) => findLine(lines, prefix)).find((line) => line !== null);
  if (bandwidth !== null) lines[bandwidth] = `b=AS:${bitrates.max}`;
  else if (section !== undefined) lines[section] += `${LINE_END}b=AS:${bitrates.max}`;
  return lines.join(LINE_END);
}

export const setVideoBitrates = (description: string, { min, start, max }: Partial<Bitrates>): string =>
  writeBitrates(description, { min, start, max }, ['a=mid:video', 'a=mid:0']);

/** Sets the bitrates for the iOS app and the connection test, without a rate to start with. */
export const setBitrateRange = (description: string, { min, max }: Partial<Bitrates>): string =>
  writeBitrates(description, { min, max }, ['a=mid:video']);

export function applyQualityBitrates(description: string, quality?: string): string {
  if (!quality || !hasVideo(description)) return description;
  return setVideoBitrates(description, SIPQualityController.getBitrates(quality));
}

interface LocalRewrite {
  excluded: string[];
  isSending: boolean;
  quality?: string;
}

/** What leaves this client. It may pass more than once: a description already rewritten stays as it is. */
export function rewriteLocalSdp(description: string, { excluded, isSending, quality }: LocalRewrite): string {
  const offered = hasVideo(description) ? excluded.reduce(excludeVideoCodec, description) : description;
  return applyQualityBitrates(rewriteDirection(offered, isSending), quality);
}

/*
 * Relays the picture of one sender to the members who can receive it, and tells that sender what
 * they need. His packets go through `relay` into the stream, which keeps them for a while, and out
 * through each watcher's track under numbers of its own. Feedback comes back through
 * `answerFeedback`: lost packets are taken from the stream or asked of the sender. When the shown
 * sender changes, the stream is cleared and the watchers start again at a key frame. Two intervals
 * run until `close`.
 */
import { beginsKeyFrame } from './keyFrame.ts';
import type { Member, Room } from './room.ts';
import {
  formatBitrateLimit,
  formatKeyFrameRequest,
  formatReport,
  formatResendRequest,
  isRtcp,
  parseFeedback,
  parseRtp,
} from './rtp.ts';
import { createVideoStream, type VideoStream } from './videoStream.ts';
import { createVideoTrack, type VideoTrack } from './videoTrack.ts';
import { createWatcherLine, MOST_RATE, type WatcherLine } from './watcherLine.ts';

const REPORT_MS = 500;
const KEY_FRAME_MS = 200;
const MOST_RESENDS = 100;

interface Seat {
  track: VideoTrack;
  line: WatcherLine;
  wantsKeyFrame: boolean;
}

function createSeat(member: Member): Seat {
  const line = createWatcherLine();
  const track = createVideoTrack({
    ssrc: member.ssrc,
    // The line hears of each packet before the member gets it; its rate later limits the sender.
    send(packet) {
      line.carry(packet);
      member.send(packet);
    },
  });
  return { track, line, wantsKeyFrame: true };
}

/** Everybody sees the member who offered to send last. */
export function createVideoRoom(): Room {
  const seats = new Map<Member, Seat>();
  let senders: Member[] = [];
  let stream: VideoStream | null = null;
  let keyFrameAsked = -Infinity;
  const reports = setInterval(report, REPORT_MS);
  const wishes = setInterval(askForKeyFrame, KEY_FRAME_MS);

  const shownSender = () => senders.at(-1);

  function setSenders(next: Member[]) {
    // A new offer of the member already shown keeps the stream; only a change of the shown sender
    // clears it.
    if (next.at(-1) !== shownSender()) stream = null;
    senders = next;
  }

  /** All get the same packets, so the sender may send what the weakest watcher can take. */
  function weakestRate(shown: VideoStream): number {
    // Members who still wait for a key frame have no say. With nobody watching, `MOST_RATE` is
    // left.
    const watching = [...seats.values()].filter(({ track }) => track.shows(shown));
    return Math.min(MOST_RATE, ...watching.map(({ line }) => line.rate()));
  }

  /** The reports also go to members who only wait: a client takes a connection without any traffic for a lost one. */
  function report() {
    for (const member of seats.keys()) {
      const shown = member === shownSender() ? stream : null;
      member.send(
        shown
          ? Buffer.concat([
              formatReport(member.ssrc, shown.report()),
              formatBitrateLimit(member.ssrc, shown.ssrc, weakestRate(shown)),
            ])
          : formatReport(member.ssrc),
      );
    }
  }

  /** Key frames are large: one request serves all who wait, and the timer repeats an unheard one. */
  function askForKeyFrame() {
    const sender = shownSender();
    const now = performance.now();
    // The tenth less lets a timer tick that comes a little early still count: 199 ms is more than
    // 180, while a wish after 50 ms is left to the next tick.
    if (!sender || !stream || now - keyFrameAsked < KEY_FRAME_MS * 0.9) return;
    if (![...seats.values()].some(({ wantsKeyFrame }) => wantsKeyFrame)) return;
    keyFrameAsked = now;
    sender.send(formatKeyFrameRequest(sender.ssrc, stream.ssrc));
  }

  function relay(sender: Member, packet: Buffer) {
    const rtp = parseRtp(packet);
    const codec = sender.codecs.find(({ payloadType }) => payloadType === rtp?.payloadType);
    if (!rtp || !codec) return;
    const begins = stream?.ssrc !== rtp.ssrc || stream.payloadType !== rtp.payloadType;
    if (!stream || begins) {
      stream = createVideoStream(rtp);
      for (const seat of seats.values()) seat.wantsKeyFrame = true;
    }
    if (!stream.add(rtp, packet)) return;

    const keyFrame = beginsKeyFrame(codec.name, rtp.payload);
    for (const [member, seat] of seats) {
      const same = member.codecs.find(({ name }) => name === codec.name);
      const watches = member !== sender && member.receives && same;
      if (keyFrame || !watches) seat.wantsKeyFrame = false;
      if (!watches) continue;
      // A picture can only be built up from a key frame, so a track changes to this stream there
      // and gets nothing of it before.
      if (keyFrame && !seat.track.shows(stream)) seat.track.begin(stream, rtp, same.payloadType);
      if (seat.track.shows(stream)) seat.track.pass(packet);
    }
    // Asks after the loop, when it is known whether this first packet was already the key frame.
    if (begins) askForKeyFrame();
  }

  function answerFeedback(member: Member, packet: Buffer) {
    const seat = seats.get(member);
    const sender = shownSender();
    if (!seat || !sender || !stream || !seat.track.shows(stream)) return;
    const { wantsKeyFrame, missing, ...quality } = parseFeedback(packet);
    seat.line.hear(quality);
    if (wantsKeyFrame) {
      seat.wantsKeyFrame = true;
      askForKeyFrame();
    }
    const neverCame: number[] = [];
    // Cut to 100 first, then freed of repeats, so a single packet of feedback can't call for more
    // than 100.
    for (const sequence of new Set(missing.slice(0, MOST_RESENDS))) {
      // The watcher counts in the numbers of his own track; `sourceOf` turns them into the
      // sender's, or null if there is none.
      const source = seat.track.sourceOf(sequence);
      if (source === null) continue;
      const kept = stream.find(source);
      if (!kept) neverCame.push(source);
      else if (seat.line.mayResend(kept)) seat.track.pass(kept);
    }
    if (neverCame.length > 0) {
      sender.send(formatResendRequest(sender.ssrc, stream.ssrc, neverCame));
    }
  }

  return {
    update(member) {
      const seat = seats.get(member) ?? createSeat(member);
      seats.set(member, seat);
      if (!member.receives) seat.track.stop();
      else if (!stream || !seat.track.shows(stream)) seat.wantsKeyFrame = true;
      const others = senders.filter((sender) => sender !== member);
      // An update moves a sending member to the end, which makes him the shown one: [a, b] becomes
      // [b, a] when a offers again.
      setSenders(member.sends ? [...others, member] : others);
      askForKeyFrame();
    },
    receive(member, packet) {
      if (isRtcp(packet)) answerFeedback(member, packet);
      else if (member === shownSender()) relay(member, packet);
    },
    leave(member) {
      seats.delete(member);
      // If the shown member leaves, the one before him in the list is shown again, in a new stream
      // that begins with his next packet.
      setSenders(senders.filter((sender) => sender !== member));
    },
    isEmpty: () => seats.size === 0,
    close() {
      clearInterval(reports);
      clearInterval(wishes);
    },
  };
}

import { vi } from 'vitest';

import type { CallMessage } from '../../../protocol/calls.ts';
import type { WhiteboardShape } from '../../../protocol/whiteboard.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { settle } from '../../core/fakes.ts';
import type { Shell } from '../../core/shell.ts';
import { testShell } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import { DEFAULTS } from './messages.ts';
import type { Session } from './session.ts';
import { createWhiteboard } from './whiteboard.ts';

const stroke = (text: string): WhiteboardShape => ({ formName: 'text', ...DEFAULTS.text, text });

interface Line {
  isSlow: boolean;
  isDead: boolean;
}

export interface Member {
  id: string;
  shell: Shell;
  sent: [string, unknown][];
  inbox: CallMessage[];
  line: Line;
  receive(event: 'callControl:callMessage', message: CallMessage): void;
  session(): Session | undefined;
  /** Opens the board that the conference has opened for all. */
  openListed(): void;
  draw(...texts: string[]): void;
  /** The texts on this member's board, in their order. Undefined without a board. */
  sees(): string | undefined;
  /** `meanwhile` happens between the old line and the next. */
  comeBack(meanwhile?: () => void): Promise<void>;
}

/**
 * A call whose server passes everything on in one order. A member's line can hold back what goes each way, or die
 * without a word; this server `bringsMissed`, others don't, and some send nobody their own messages back.
 */
export function startCall({ bringsMissed = true, echoes = true } = {}) {
  const members: Member[] = [];
  /** Members whose clients are of another make. */
  const guests = new Map<string, (message: CallMessage) => void>();
  /** The picture that the conference has opened for all. */
  let listed: string | undefined;

  async function enter(name: string): Promise<Member> {
    const id = `${name}@example.com`;
    const { shell, sent, receive, enterCall } = await testShell({
      plugins: [{ atStart: [createWhiteboard] }],
      page: 'conference',
      user: { email: id, name, role: 'expert' },
    });
    await enterCall('c1');
    sent.length = 0;
    const inbox: CallMessage[] = [];
    const line: Line = { isSlow: false, isDead: false };

    const session = () =>
      shell.dialogs.open
        .get()
        .map(({ content }) => fieldsOf(content.props).locals as Session)
        .findLast(({ agreement }) => agreement);
    const openListed = () => {
      const address = `https://${name}.example/api/snapshots/c1/${listed}`;
      if (listed) {
        const start = { address, multiple: false, isSpectator: false };
        shell.broadcasts.send('callControl:START:whiteboard:url', start);
      }
    };

    const member: Member = {
      id,
      shell,
      sent,
      inbox,
      line,
      receive,
      session,
      openListed,
      draw: (...texts: string[]) => texts.forEach((text) => session()!.sendDrawing(stroke(text))),
      sees: () =>
        session()
          ?.board.get()
          .shapes.map((shape) => (shape.formName === 'text' ? shape.text : '?'))
          .join(' '),
      async comeBack(meanwhile) {
        if (line.isDead) sent.length = 0;
        Object.assign(line, { isSlow: false, isDead: false });
        if (!bringsMissed) inbox.length = 0;
        receive('disconnect', 'ping timeout');
        shell.app.trigger('disconnect');
        meanwhile?.();
        shell.app.trigger('register');
        await passes();
        await enterCall('c1');
        openListed();
        await passes();
      },
    };
    members.push(member);
    reportMedia(shell, {});
    await passes();
    openListed();
    await passes();
    return member;
  }

  /** Passes a message on, in one order for all. */
  function relay(message: CallMessage, isEchoed: boolean) {
    const { id } = message.from;
    for (const member of members) if (member.id !== id || isEchoed) member.inbox.push(message);
    for (const [guest, hear] of guests) if (guest !== id || isEchoed) hear(message);
  }

  function takeFrom({ line, sent }: Member): boolean {
    if (line.isSlow && !line.isDead) return false;
    const messages = sent.splice(0);
    if (line.isDead) return false;
    for (const [event, payload] of messages) {
      const isEchoed = event === 'callControl:callMessage';
      const isRelayed = isEchoed || event === 'callControl:broadcastCallMessage';
      if (isRelayed) relay(JSON.parse(JSON.stringify(payload)), isEchoed && echoes);
    }
    return messages.length > 0;
  }

  function bringTo({ line, inbox, receive }: Member): boolean {
    if (line.isSlow || line.isDead) return false;
    const messages = inbox.splice(0);
    for (const message of messages) receive('callControl:callMessage', message);
    return messages.length > 0;
  }

  /** Waits until everything has arrived that can. */
  async function passes() {
    for (let round = 0, isBusy = true; isBusy || round < 3; round += 1) {
      isBusy = members
        .map((member) => [takeFrom(member), bringTo(member)])
        .flat()
        .some(Boolean);
      await settle();
    }
  }

  return {
    enter,
    passes,
    /** Waits until nobody has a question any more. */
    async rests() {
      for (let time = 0; time < 30_000; time += 5000) {
        await passes();
        await vi.advanceTimersByTimeAsync(5000);
      }
    },
    members,
    /** Adds a member whose client is of another make. */
    join(id: string, hear: (message: CallMessage) => void) {
      guests.set(id, hear);
      return {
        broadcast: (method: CallMessage['method'], body: unknown) =>
          relay({ from: { id, name: id }, callID: 'c1', module: 'whiteboard', method, body }, false),
      };
    },
    async openForAll(image: string | undefined) {
      listed = image;
      for (const { openListed } of members) openListed();
      await passes();
    },
    boards: () => members.map(({ sees }) => sees()),
  };
}

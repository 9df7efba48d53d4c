/*
 * Fills the records with two sample chats, a group about a press and a long direct chat between
 * two of its members. The lines give their age instead of a date, and `add` turns them into stored
 * messages dated back from now, so the chats look recent whenever they are made. Whether a message
 * is read follows from the notifications in the records, so those must be there before
 * `addDemoChats` runs.
 */
import { fieldsOf } from '../../core/fieldsOf.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, DAY, HOUR, MINUTE } from '../../core/time.ts';
import { enableForDemoTeams } from '../account/demo.ts';
import { pdfOfPage } from '../files/demoPdf.ts';
import { addDemoFile } from '../files/fileStore.ts';
import { GAUGE } from './demoFiles.ts';
import {
  memberId,
  openChatTables,
  pairOf,
  saveMessage,
  type StoredChat,
  type StoredMessage,
} from './table.ts';

/**
 * `ago` counts back from now, so a larger number is an older line. What a line leaves out is
 * filled in by `add`.
 */
type Line = Partial<StoredMessage> & { from: string; ago: number };

const TEST_RUN = [
  '1. Close the guard and check the light curtain.',
  '2. Raise the pressure to 180 bar in three steps.',
  '3. Hold it for ten minutes and look for leaks.',
  '4. Run twenty strokes without a tool.',
];

/**
 * Four lines make up the visit to one machine. Machine 10 shows 170 + 10 = 180 bar and 38 + (10 %
 * 9) = 39 degrees.
 */
const ROUND = [
  (machine: number) => `I am at machine ${machine} now.`,
  () => 'Good. What does the display say?',
  (machine: number) => `${170 + machine} bar, oil at ${38 + (machine % 9)} degrees.`,
  (machine: number) => `That is within the limits. Machine ${machine} is done.`,
];

function pressLine(records: Records): Line[] {
  const gauge = { _id: 'demo-gauge', filename: 'gauge.svg', contentType: 'image/svg+xml' };
  const plan = { _id: 'demo-test-run', filename: 'test-run.pdf', contentType: 'application/pdf' };
  // The gauge serves as its own thumbnail.
  addDemoFile(records, { ...gauge, metadata: { owner: 'technician', thumbnail: gauge._id } }, GAUGE);
  addDemoFile(
    records,
    { ...plan, metadata: { owner: 'expert' } },
    pdfOfPage('Test run of press line 4', TEST_RUN),
  );
  const attached = ({ _id, ...details }: typeof plan) => [{ file: _id, ...details }];
  // The last two lines bring ids that don't depend on their place in the list. The first three get
  // theirs from `add`: demo-chat-0 to demo-chat-2.
  return [
    { from: 'lead', ago: 8 * HOUR, textContent: 'Press 4 loses pressure again. Who can have a look?' },
    { from: 'technician', ago: 7 * HOUR, type: 'image', attachments: attached(gauge) },
    {
      from: 'expert',
      ago: 6 * HOUR,
      type: 'document',
      textContent: 'That will be the main seal. Afterwards, please test it like this.',
      attachments: attached(plan),
    },
    { _id: 'demo-message-1', from: 'technician', ago: 5 * HOUR, textContent: 'The new seal has arrived.' },
    {
      _id: 'demo-message-2',
      from: 'technician',
      ago: 4 * HOUR,
      textContent: 'Pressure holds at 180 bar. Shall I start the test run?',
    },
  ];
}

/**
 * 120 lines at four a machine cover 30 machines, starting two days ago and three minutes apart.
 * Place 6 is the technician's, takes text 6 % 4 = 2 and machine floor(6 / 4) + 1 = 2, and so reads
 * "172 bar, oil at 40 degrees."
 */
const serviceRound = (): Line[] =>
  Array.from({ length: 120 }, (_, place) => ({
    from: place % 2 === 0 ? 'technician' : 'expert',
    ago: 2 * DAY - place * 3 * MINUTE,
    textContent: ROUND[place % ROUND.length]!(Math.floor(place / ROUND.length) + 1),
  }));

export function addDemoChats(records: Records) {
  const tables = openChatTables(records);
  enableForDemoTeams(records, 'CHAT');

  /** A message is unread for whom a notification tells of it. */
  function stateOf(message: string, user: string) {
    const told = records.notifications
      .where('user', user)
      .find(({ metadata }) => fieldsOf(fieldsOf(metadata).msg)._id === message);
    // Without a notification the message counts as read.
    return { user, received: true, read: told?.is_read ?? true, notification: told?._id };
  }

  function add(details: StoredChat, users: string[], lines: Line[]) {
    const { _id: chat } = tables.chats.save(details);
    for (const user of users) {
      // Seven days ago lies before the oldest line, so nobody writes before joining.
      tables.members.save({ _id: memberId(chat, user), chat, user, muted: false, joined: dateIn(-7 * DAY) });
    }
    for (const [place, { ago, _id = `${chat}-${place}`, ...line }] of lines.entries()) {
      // Authors get no state for their own message, just as in `post`.
      const states = users.filter((user) => user !== line.from).map((user) => stateOf(_id, user));
      const plain = { type: 'text', textContent: '', attachments: [], metadata: {} };
      // The order of the spreads matters: a line's own type or text replaces the plain one, and
      // the computed fields come last.
      saveMessage(tables, { ...plain, ...line, _id, chat, states, dateTime: dateIn(-ago) });
    }
  }

  const group = { name: 'Press line 4', description: 'Everything about the presses in hall 2.' };
  const pair = ['expert', 'technician'];
  add({ ...group, _id: 'demo-chat', type: 'group', owner: 'expert' }, [...pair, 'lead'], pressLine(records));
  // The direct chat carries a `pair`, by which `between` finds it instead of creating another one.
  add({ _id: 'demo-round', type: 'direct', owner: 'expert', pair: pairOf(...pair) }, pair, serviceRound());
}

/*
 * Fills the records with demo calls, their chats and files, and missed calls. `addDemoCalls`
 * derives everything from a running place: remainders pick the story, the cast, the length and the
 * hour, so the calls vary without chance, and only the dates move with the current day. The
 * accounts must be stored beforehand, because owners and members are looked up among the users.
 * Files are added after their call is saved, from the record that saving returns.
 */
import type { Records, StoredUser } from '../../../core/records.ts';
import { DAY, MINUTE } from '../../../core/time.ts';
import { FIELD_SERVICE, SERVICE_CENTER } from '../../account/demo.ts';
import { openMissedCalls } from '../../calls/missedCalls.ts';
import { addDemoFile } from '../../files/fileStore.ts';
import { openCallMessages, openCallRecords, type CallRecord } from '../table.ts';
import gauge from './gauge.jpg?inline';
import video from './gauge.webm?inline';
import plate from './plate.jpg?inline';
import seal from './seal.jpg?inline';
import { STORIES, type Story } from './stories.ts';

/**
 * The last place is 43, so the oldest call lies 1 + 2 * 43 = 87 days back.
 */
const COUNT = 44;
const PICTURES = { gauge, plate, seal };
/**
 * A guest has no account, so `user` is undefined and files are not shared with them.
 */
const CUSTOMER = { id: '482913657', name: 'Kim Customer', user: undefined };
const PLACES = ['Plant Tampere', 'Plant Izmir, hall 3', 'Depot Leeds', 'Plant Győr'];

/** Owner, the other member, and the teams that the call is shared with; an empty name is a guest's. */
const CASTS: [owner: string, other: string, team: string[]][] = [
  ['expert', 'technician', [SERVICE_CENTER]],
  ['expert', 'technician', []],
  ['expert', '', [FIELD_SERVICE]],
  ['technician', 'expert', []],
  ['lead', 'technician', [SERVICE_CENTER]],
  ['expert', 'colleague-1', [SERVICE_CENTER, FIELD_SERVICE]],
  ['expert', 'technician', []],
  ['lead', 'colleague-3', [FIELD_SERVICE]],
  ['expert', '', []],
];

/**
 * An inlined import is a data URL, whose Base64 content starts after the first comma.
 */
const contentOf = (address: string) => Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');

/**
 * `id` is the address and `user` the account, the pair by which a search for addresses recognises
 * a member.
 */
const memberOf = ({ _id, email, name, teams }: StoredUser) => ({ id: email, name, user: _id, teams });

/** The start of each call: in office hours, about every other day. */
const startOf = (place: number) =>
  new Date(Date.now() - (1 + 2 * place) * DAY).setHours(8 + ((place * 5) % 9), (place * 17) % 60, place, 0);

function addFiles(records: Records, { _id: callID, members, startedAt }: CallRecord, story: Story) {
  // Relies on the owner being the first member. In a call with a guest `sharedWith` stays empty,
  // as members without an account drop out.
  const [owner, ...sharedWith] = members.flatMap(({ user }) => user ?? []);
  const metadata = { owner, sharedWith, callID };
  const uploadDate = (place: number) => new Date(startedAt + (place + 1) * MINUTE).toISOString();
  for (const [place, name] of (story.pictures ?? []).entries()) {
    const _id = `${callID}-${name}`;
    const picture = {
      _id,
      filename: `${name}.jpg`,
      contentType: 'image/jpeg',
      uploadDate: uploadDate(place),
    };
    // The picture names itself as its thumbnail, so no second file is needed.
    const file = { ...picture, metadata: { ...metadata, original: true, thumbnail: _id } };
    addDemoFile(records, file, contentOf(PICTURES[name]));
  }
  if (!story.hasVideo) return;
  const file = { _id: `${callID}-video`, filename: 'pressure-test.webm', contentType: 'video/webm' };
  // Place 5 dates the video six minutes after the start, which is still within the shortest call.
  addDemoFile(records, { ...file, uploadDate: uploadDate(5), metadata }, contentOf(video));
}

/** Three months of calls, so varied that every filter has something to leave out. */
export function addDemoCalls(records: Records) {
  const calls = openCallRecords(records);
  const missedCalls = openMissedCalls(records);
  // 44 / 3 is not whole, so places 0 to 14 give 15 missed calls, each 20 minutes before the start
  // of every third call.
  for (let place = 0; place < COUNT / 3; place++) {
    missedCalls.save({
      _id: `missed-${place}`,
      date: new Date(startOf(place * 3) - 20 * MINUTE).toISOString(),
    });
  }
  const messages = openCallMessages(records);

  for (let place = 0; place < COUNT; place++) {
    const story = STORIES[place % STORIES.length]!;
    const [ownerId, otherId, team] = CASTS[place % CASTS.length]!;
    const [owner, other] = [records.users.get(ownerId), records.users.get(otherId)];
    // Without the owner's account the call is left out, along with its chat and files.
    if (!owner) continue;
    // Once the stories start over, a retold one gets another location, if it has one, and no
    // files.
    const isRetold = place >= STORIES.length;
    // Place 2, for example, starts 1 + 2 * 2 = 5 days ago at 9:34:02, from 8 + 10 % 9 hours and 34
    // minutes.
    const startedAt = startOf(place);
    // Lasts 6 to 75 minutes and up to 59 seconds more: place 3 gives 6 + 69 minutes and 39
    // seconds.
    const endedAt = startedAt + (6 + ((place * 23) % 70)) * MINUTE + ((place * 13) % 60) * 1000;
    // An account that is not found is replaced by the guest, so a call has two parties in either
    // case.
    const parties = [memberOf(owner), other ? memberOf(other) : CUSTOMER];
    const record = calls.save({
      _id: `demo-call-${place}`,
      owner: { _id: owner._id, name: owner.name, email: owner.email },
      isScheduled: story.tags.includes('inspection'),
      startedAt,
      endedAt,
      aliveAt: endedAt,
      members: parties.map((party) => ({ ...party, visits: [{ came: startedAt, went: endedAt }] })),
      title: story.title,
      short_description: story.short_description,
      long_description: story.long_description ?? '',
      location: isRetold && story.location ? PLACES[place % PLACES.length]! : story.location,
      tags: story.tags,
      completed: place % 3 !== 1,
      knowledgebase: team.length > 0,
      team,
    });

    // Where an expert owns the call, the other party opens the chat; otherwise the owner does. The
    // turns then alternate.
    const speakers = owner.role === 'expert' ? parties.toReversed() : parties;
    for (const [turn, chatMessage] of (story.chat ?? []).entries()) {
      const date = new Date(startedAt + (turn + 1) * 47_000).toISOString();
      const from = speakers[turn % 2]!.name;
      messages.save({ _id: `${record._id}-${turn}`, call: record._id, date, from, chatMessage });
    }
    if (!isRetold) addFiles(records, record, story);
  }
}

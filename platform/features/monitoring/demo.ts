import type { Records, StoredUser } from '../../core/records.ts';
import { DAY, HOUR, MINUTE } from '../../core/time.ts';
import { openConnectedTimes } from '../connection/connectedTime.ts';
import { isColleague, staysAway } from '../contacts/demo.ts';
import { STORIES } from '../records/demo/stories.ts';
import { openCallRecords, type CallRecord } from '../records/table.ts';

const COUNT = 2000;
/** 14 months. */
const DAYS = 426;
/** In days. People who stay away were last here so long ago. */
const AWAY = 75;

/** How many people a call has, each as often as it stands here. */
const SIZES = [2, 2, 2, 3, 2, 2, 1, 2, 4, 2, 3, 2, 2, 5, 2, 2, 3, 7, 2, 1, 2, 2, 4, 2, 10, 2, 3, 2, 13];

/** The same numbers from 0 to 1 for every data folder. */
function drawing() {
  let seed = 7;
  return () => (seed = (seed * 16_807) % 2_147_483_647) / 2_147_483_647;
}

/** Mostly in office hours, sometimes at the weekend or late in the evening. */
function startOf(daysAgo: number, draw: () => number): number {
  const day = new Date(Date.now() - daysAgo * DAY);
  const isWeekend = day.getDay() % 6 === 0;
  if (isWeekend && draw() < 0.8) day.setDate(day.getDate() - 2);
  const isLate = draw() < 0.03;
  const hour = isLate ? 23 : 7 + (draw() + draw()) * 5.5;
  return day.setHours(hour, isLate ? 20 + draw() * 39 : (hour % 1) * 60, draw() * 60, 0);
}

/** The last evening of each year that the calls cover. */
const newYearsEves = () =>
  [0, 1, 2]
    .map((years) => new Date(new Date().getFullYear() - years, 0, 1).getTime() - HOUR / 2)
    .filter((time) => time > Date.now() - DAYS * DAY && time < Date.now() - DAY);

/** What the colleagues talked about in the last 14 months, and since when everybody is there. */
export function addColleaguesCalls(records: Records) {
  const calls = openCallRecords(records);
  const draw = drawing();
  const colleagues = records.users.all().filter(isColleague);
  const around = colleagues.filter((user) => !staysAway(user));
  // Every other one of them has never been here.
  const away = colleagues.filter(staysAway).filter((_, place) => place % 2 === 0);
  if (around.length === 0) return;

  const starts = Array.from({ length: COUNT }, (_, place) => startOf(1 + (place * (DAYS - 1)) / COUNT, draw));
  starts.splice(0, newYearsEves().length, ...newYearsEves());

  for (const [place, startedAt] of starts.entries()) {
    const isLongAgo = startedAt < Date.now() - AWAY * DAY;
    const people = isLongAgo ? [...around, ...away] : around;
    const size = SIZES[place % SIZES.length]!;
    const first = Math.floor(draw() * people.length);
    const cast = Array.from({ length: size }, (_, turn) => people[(first + turn * 7) % people.length]!);
    const endedAt = startedAt + (2 + draw() * draw() * 110) * MINUTE + (place % 97 === 0 ? 8 * HOUR : 0);
    calls.save(callOf(place, cast, Math.floor(startedAt), Math.floor(endedAt)));
  }

  const callsOf = new Map<string, CallRecord[]>();
  for (const call of calls.all()) {
    for (const { user = '' } of call.members) callsOf.set(user, [...(callsOf.get(user) ?? []), call]);
  }
  const connectedTimes = openConnectedTimes(records);
  for (const [place, user] of records.users.all().entries()) {
    const { _id } = user;
    const own = callsOf.get(_id) ?? [];
    const isNew = isColleague(user) && own.length === 0;
    const age = isNew ? 1 + ((place * 11) % 60) : DAYS + ((place * 37) % 400);
    const created = user.created ?? new Date(Date.now() - age * DAY).toISOString();
    if (own.length === 0 || user.lastLogin) {
      records.users.save({ ...user, created });
      continue;
    }
    // They signed in for each of their calls, and left after it.
    const lastLogin = new Date(Math.max(...own.map(({ startedAt }) => startedAt))).toISOString();
    records.users.save({ ...user, created, lastLogin, numberOfLogins: own.length });
    const seconds = own.reduce((sum, { startedAt, aliveAt }) => sum + (aliveAt - startedAt) / 1000, 0);
    connectedTimes.save({ _id, seconds: Math.round(seconds), until: lastLogin });
  }
}

function callOf(place: number, cast: StoredUser[], startedAt: number, endedAt: number): CallRecord {
  const [owner] = cast;
  const { title, short_description, location, tags } = STORIES[place % STORIES.length]!;
  const members = cast.map(({ _id, email, name, teams }, turn) =>
    // Every fifth call has a guest in the place of its second member.
    turn === 1 && place % 5 === 0
      ? { id: String(482_000_000 + place), name: 'Customer' }
      : { id: email, name, user: _id, teams },
  );
  return {
    _id: `colleagues-call-${place}`,
    owner: { _id: owner!._id, name: owner!.name, email: owner!.email },
    isScheduled: place % 4 === 1,
    startedAt,
    endedAt,
    aliveAt: endedAt,
    members: members.map((member) => ({ ...member, visits: [{ came: startedAt, went: endedAt }] })),
    title,
    short_description,
    long_description: '',
    location,
    tags,
    completed: place % 3 !== 1,
    knowledgebase: false,
    team: [],
  };
}

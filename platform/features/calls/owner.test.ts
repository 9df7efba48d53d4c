import { expect, test } from 'vitest';

import { HOUR } from '../../core/time.ts';
import { hostOf } from './owner.ts';

const START = Date.parse('2026-03-02T09:00Z');
const OFF = { inactiveSince: 1 };
const onLeave = (from: number) => ({ availability: { absence: { from: new Date(from).toISOString() } } });
const AWAY = onLeave(START - HOUR);

const person = (_id: string, team: string, changes: object = {}) => ({
  ...{ _id, name: _id, email: _id, role: 'expert' as const, password: '', team, teams: [team] },
  ...changes,
});

/** Olga's call, to which Ina and Tom are invited. Mia has been in Olga's team for longer than Max. */
const hostWith = (changes: Record<string, object | undefined>, call: object = {}) => {
  const everybody = [
    person('olga', 'press'),
    person('mia', 'press'),
    person('max', 'press', { created: '2025-01-01' }),
    person('ina', 'lathe'),
    person('tom', 'press', { role: 'technician' }),
    person('eve', 'paint'),
  ];
  const all = everybody.flatMap((user) =>
    user._id in changes && !changes[user._id] ? [] : { ...user, ...changes[user._id] },
  );
  const invitations = ['olga', 'ina', 'tom'].map((user) => ({ inviteID: user, user }));
  const plan = { startDate: START, targetEndDate: START + HOUR, unlockDate: START, invitations };
  const stored = {
    ...{ _id: 'call', defaultInvitationID: '', title: '', description: '', tags: [], createdAt: 0 },
    ...{ participants: [], owner: { _id: 'olga', name: '', email: '' } },
    plan: { ...plan, waitingArea: false, trainingCall: false },
    ...call,
  };
  return hostOf(stored, { all: () => all, get: (id) => all.find(({ _id }) => _id === id) }, START)?._id;
};

test.each<[string, string | undefined, Parameters<typeof hostWith>[0], object?]>([
  ['its owner, on leave or not', 'olga', { olga: AWAY }, { deputy: { user: 'mia' } }],
  ['an invited expert', 'ina', { olga: OFF }],
  ['who was told of it, also when on leave', 'max', { olga: OFF, max: AWAY }, { deputy: { user: 'max' } }],
  ['an invited expert whose leave begins later', 'ina', { olga: OFF, ina: onLeave(START + HOUR) }],
  ['a colleague of the team before who is on leave', 'mia', { olga: OFF, ina: AWAY }],
  ['the next one of the team', 'max', { olga: OFF, ina: OFF, mia: AWAY }, { deputy: { user: 'ina' } }],
  ['who is on leave before nobody', 'ina', { olga: OFF, ina: AWAY, mia: AWAY, max: AWAY }],
  ["a deleted owner's team", 'mia', { olga: undefined, ina: OFF, tom: OFF }, { formerTeams: ['press'] }],
  ['nobody of a strange team', undefined, { olga: OFF, ina: OFF, mia: OFF, max: OFF }],
])('a planned call is looked after by %s', (_, host, changes, call) => {
  expect(hostWith(changes, call)).toBe(host);
});

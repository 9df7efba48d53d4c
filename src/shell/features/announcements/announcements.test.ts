import { expect, it } from 'vitest';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { change, draftOf, emptyDraft, faultOf, formOf, joinDrafts, type AnnouncementDraft } from './draft.ts';
import { isActive, isVisible, type Viewer } from './rules.ts';

const announcement: AnnouncementRecord = { _id: '1', title: 'Title', text: 'Text', inCall: true };
const expert: Viewer = { platform: 'web', role: 'expert', hasAdminPrivileges: false, isInCall: false };

it('shows an announcement to those whom it concerns', () => {
  const cases: [boolean, Partial<AnnouncementRecord>, Partial<Viewer>?][] = [
    [true, {}],
    [false, { platforms: ['ios'] }],
    [true, { platforms: [], roles: [] }],
    [false, { roles: ['technician'] }],
    [true, { roles: ['technician'] }, { role: undefined }],
    [true, { platforms: ['ios'], roles: ['technician'] }, { hasAdminPrivileges: true }],
    [false, { inCall: false }, { isInCall: true, hasAdminPrivileges: true }],
    [true, { inCall: false }],
  ];
  for (const [expected, restriction, viewer] of cases) {
    const answer = isVisible({ ...announcement, ...restriction }, { ...expert, ...viewer });
    expect(answer, JSON.stringify([restriction, viewer])).toBe(expected);
  }
});

it('counts an announcement as active from its start until just before its end', () => {
  const [start, end] = ['2024-03-05T08:00:00Z', '2024-03-05T09:00:00Z'];
  const at = (time: string, dates = { start, end }) =>
    isActive({ ...announcement, ...dates }, Date.parse(time));
  expect([at('2024-03-05T07:59:59Z'), at(start), at(end)]).toEqual([false, true, false]);
  expect(isActive(announcement)).toBe(false);
});

it('names what is missing, in the order of the form', () => {
  const start = new Date();
  const written: Partial<AnnouncementDraft> = { title: 'Title', text: 'Text', start };
  const cases: [string | undefined, Partial<AnnouncementDraft>][] = [
    ['textAndTitleRequired', { title: ' ', text: 'Text', allPlatforms: false }],
    ['platformRequired', { ...written, allPlatforms: false }],
    ['startRequired', { ...written, start: null }],
    ['startRequired', { ...written, start: new Date(Number.NaN) }],
    ['endRequired', { ...written, deactivate: true }],
    [undefined, { ...written, start: null, activate: true }],
    [undefined, { ...written, allRoles: false }],
  ];
  for (const [fault, draft] of cases) {
    expect(faultOf({ ...emptyDraft, ...draft })).toBe(fault && `admin.announcement.error.${fault}`);
  }
  const ended = { ...emptyDraft, ...written, deactivate: true, end: new Date(start.getTime() - 1) };
  expect(faultOf(ended)).toBeUndefined();
});

it('lifts a restriction with an empty list and its flag, and always keeps administrators in', () => {
  const restricted = draftOf({ ...announcement, platforms: ['ios'], roles: ['expert'] });
  expect(restricted).toMatchObject({ allPlatforms: false, allRoles: false });
  expect(formOf(restricted)).toMatchObject({ platforms: ['ios'], roles: ['expert', 'admin'] });
  const lifted = change(change(restricted, { allPlatforms: true }), { allRoles: true });
  expect(formOf(lifted)).toMatchObject({ allPlatforms: true, platforms: [], allRoles: true, roles: [] });
});

it('shows one that has ended again, and keeps an end that is still to come', () => {
  const shownAgain = (end: string) =>
    formOf(change({ ...draftOf({ ...announcement, end }), delete: true }, { activate: true }));
  expect(shownAgain('2020-01-01')).toMatchObject({ deactivate: false, end: undefined, delete: false });
  const later = '2999-01-01T00:00:00.000Z';
  expect(shownAgain(later)).toMatchObject({ deactivate: true, end: later, delete: true });
});

it('joins what two people have made of an announcement: a switch goes with what it opens', () => {
  const [monday, tuesday, friday] = ['2026-12-28', '2026-12-29', '2027-01-01'].map((day) => new Date(day));
  const before = draftOf({ ...announcement, platforms: ['ios'], start: '2026-12-28', end: '2026-12-29' });
  const endless = { deactivate: false, end: null, delete: false };
  const cases: [Partial<AnnouncementDraft>, Partial<AnnouncementDraft>, Partial<AnnouncementDraft>][] = [
    [{ start: monday }, { start: friday }, { start: friday }],
    [{ end: friday }, { delete: true }, { deactivate: true, end: friday, delete: true }],
    [{ title: 'Mine' }, endless, { title: 'Mine', ...endless }],
    [{ end: friday }, endless, { deactivate: true, end: friday }],
    [endless, { end: friday }, endless],
    [
      { platforms: ['ios', 'web'] },
      { platforms: ['android', 'ios'] },
      { platforms: ['android', 'ios', 'web'] },
    ],
    [
      { platforms: ['web'] },
      { allPlatforms: true, platforms: [] },
      { allPlatforms: false, platforms: ['web'] },
    ],
  ];
  for (const [mine, theirs, both] of cases) {
    const joined = joinDrafts(before, { ...before, ...mine }, { ...before, ...theirs });
    expect(joined, JSON.stringify([mine, theirs])).toEqual({ ...before, end: tuesday, ...both });
  }
});

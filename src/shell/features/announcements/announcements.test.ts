import { expect, it } from 'vitest';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { change, draftOf, emptyDraft, faultOf, formOf, type Draft } from './draft.ts';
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
  const written: Partial<Draft> = { title: 'Title', text: 'Text', start };
  const cases: [string | undefined, Partial<Draft>][] = [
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
});

it('lifts a restriction with an empty list and its flag, and always keeps administrators in', () => {
  const restricted = draftOf({ ...announcement, platforms: ['ios'], roles: ['expert'] });
  expect(restricted).toMatchObject({ allPlatforms: false, allRoles: false });
  expect(formOf(restricted)).toMatchObject({ platforms: ['ios'], roles: ['expert', 'admin'] });
  const lifted = change(change(restricted, { allPlatforms: true }), { allRoles: true });
  expect(formOf(lifted)).toMatchObject({ allPlatforms: true, platforms: [], allRoles: true, roles: [] });
});

import { describe, expect, it } from 'vitest';

import { initialSettings } from '../../../app/settings/settingsSlice.ts';
import { writeCallDate } from '../callFacts.ts';
import {
  entryAtOnce,
  entryFromLobby,
  firstPreferences,
  hindrance,
  possiblePreferences,
  timeLabelOf,
  viewOf,
  type Visitor,
} from './joinRules.ts';
import type { InvitedCall, Join } from './joinSlice.ts';

const NOW = Date.parse('2026-03-02T10:00:00Z');
const at = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString();

const call: InvitedCall = {
  _id: 'c',
  callID: 'c',
  type: 'base',
  title: '',
  short_description: '',
  long_description_html: '',
  location: '',
  startDate: at(0),
  unlockDate: at(-1),
  owner: { _id: 'eve', name: 'Eve', email: 'eve@example.com' },
  defaultInvitationID: 'default',
  invitations: [],
  participants: [],
  joinInformation: { hasEnded: false, calledServiceID: '123456789', canAnswerJoinRequests: true },
  config: {
    snpwMediaPreferences: { audioMuted: false, videoMuted: false },
    numParticipantsAudioShouldBeMuted: 3,
    snpwAutoJoinEnabed: true,
  },
};
const scheduled = { ...call, type: 'scheduled', targetEndDate: at(60) };

const customer: Visitor = { user: null, serviceID: '123456789', isSmartGlasses: false, wantsIn: true };
const guest: Visitor = { ...customer, serviceID: '987654321' };
const colleague: Visitor = { ...guest, user: { _id: 'tom' } };
const owner: Visitor = { ...guest, user: { _id: 'eve' } };
const glasses: Visitor = { ...guest, isSmartGlasses: true };

describe('who enters at once', () => {
  it.each<[string, Visitor, ReturnType<typeof entryAtOnce>]>([
    ['the owner', owner, { params: { external: false, inviteID: 'default' }, asks: false }],
    [
      'who was called by the service number',
      customer,
      { params: { external: true, inviteID: 'default', serviceID: '123456789' }, asks: false },
    ],
    [
      'a guest with glasses, when somebody agrees',
      glasses,
      { params: { external: true, inviteID: 'default', serviceID: '' }, asks: true },
    ],
    [
      'a colleague whose page was reloaded in the call',
      { ...colleague, wasInterrupted: true },
      { params: { external: false, inviteID: 'default' }, asks: false },
    ],
    ['not a guest', guest, null],
    ['not a colleague', colleague, null],
  ])('%s', (_, visitor, entry) => {
    expect(entryAtOnce(call, visitor)).toEqual(entry);
  });

  it.each([owner, customer, glasses])('nobody by an address alone: %j', (visitor) => {
    expect(entryAtOnce(call, { ...visitor, wantsIn: false })).toBeNull();
  });

  it('nobody by service number when the installation wants the lobby', () => {
    const config = { ...call.config!, snpwAutoJoinEnabed: false };
    expect(entryAtOnce({ ...call, config }, customer)).toBeNull();
  });
});

it.each<[string, Visitor, number, [boolean, boolean]]>([
  ['who was called', customer, 5, [false, false]],
  ['who was called, but came by an address', { ...customer, wantsIn: false }, 0, [true, true]],
  ['a colleague', colleague, 2, [false, true]],
  ['a colleague who finds a crowd', colleague, 3, [true, true]],
  ['a guest', guest, 0, [true, true]],
])('%s begins with microphone and camera muted as told', (_, visitor, numParticipants, muted) => {
  const joinInformation = { ...call.joinInformation, numParticipants };
  const { isAudioMuted, isVideoMuted } = firstPreferences({ ...call, joinInformation }, visitor);
  expect([isAudioMuted, isVideoMuted]).toEqual(muted);
});

it('keeps off what has no device, and a second picture', () => {
  const none = { deviceId: 'NOMICROPHONE', label: 'None' };
  const settings = {
    mediaPreferences: { isAudioMuted: false, isVideoMuted: false },
    availableDevices: { ...initialSettings.availableDevices, selectedMicrophone: none },
  };
  expect(possiblePreferences(settings, {})).toEqual({ isAudioMuted: true, isVideoMuted: false });
  expect(possiblePreferences(settings, { joinInformation: { hasSender: true } }).isVideoMuted).toBe(true);
});

describe('the button of the lobby', () => {
  const nobody = { hasEnded: false, canAnswerJoinRequests: false };
  it.each<[string, Visitor, Partial<InvitedCall>, ReturnType<typeof hindrance>]>([
    ['a colleague enters, whoever is there', colleague, { joinInformation: nobody }, null],
    ['a guest asks', guest, {}, null],
    ['a guest finds nobody to ask', guest, { joinInformation: nobody }, 'nobodyThere'],
    ['a guest comes before a scheduled call', guest, { ...scheduled, isActive: false }, 'notActive'],
    [
      'a trainee comes before the training',
      colleague,
      { ...scheduled, type: 'training', isActive: false },
      'notActive',
    ],
    ['the trainer begins it', owner, { ...scheduled, type: 'training', isActive: false }, null],
    [
      'a colleague comes early, by a clock that may be wrong',
      colleague,
      { ...scheduled, unlockDate: at(1) },
      null,
    ],
    ['a guest comes early', guest, { ...scheduled, unlockDate: at(1) }, 'tooEarly'],
    ['the organizer is there early', guest, { ...scheduled, isActive: true, unlockDate: at(1) }, null],
  ])('%s', (_, visitor, change, obstacle) => {
    const here = { ...call, ...change };
    const entry = entryFromLobby(here, 'invite', visitor);
    expect(hindrance(here, entry, NOW)).toBe(obstacle);
  });
});

it.each<[string, Partial<Join>, ReturnType<typeof viewOf>]>([
  ['nothing is known', { call: null }, 'loading'],
  ['the call enters at once', { call: null, request: 'entering' }, 'loading'],
  ['glasses ask', { call: null, request: 'asking' }, 'asking'],
  ['a denial comes without a lobby', { call: null, request: 'denied' }, 'denied'],
  ['the server stays silent', { call: null, request: 'unanswered' }, 'unanswered'],
  ['a guest waits', { request: 'asking' }, 'lobby'],
  ['a guest is denied', { request: 'denied' }, 'denied'],
  ['a colleague comes early', { request: 'tooEarly' }, 'lobby'],
  ['the link is wrong', { call: null, error: { status: 404, message: '' } }, 'notFound'],
  ['the call is cancelled meanwhile', { error: { status: 404, message: '' } }, 'cancelled'],
  ['the server can’t be reached', { call: null, request: 'retrying' }, 'retrying'],
  ['the server refuses', { call: null, error: { status: 403, message: '' } }, 'failed'],
  ['the call has ended', { call: { ...call, joinInformation: { hasEnded: true } } }, 'over'],
  ['nobody knows whether a service session goes on', { call: { ...call, joinInformation: {} } }, 'over'],
  ['a scheduled call is still to come', { call: { ...scheduled, joinInformation: {} } }, 'lobby'],
  [
    'a scheduled call has passed',
    { call: { ...scheduled, targetEndDate: at(-1), joinInformation: {} } },
    'over',
  ],
])('when %s', (_, join, view) => {
  expect(viewOf({ call, error: null, request: 'none', ...join }, NOW)).toBe(view);
});

it('tells the organizer, who may enter a planned call early, when it starts', () => {
  const early = { ...scheduled, unlockDate: at(5), startDate: at(20) };
  expect(timeLabelOf(early, owner.user, NOW)).toMatchObject({ text: 'startinminutes', minutes: 20 });
});

it.each<[Partial<InvitedCall>, string, number?]>([
  [{ isActive: true, targetEndDate: at(-5) }, 'available'],
  [{ unlockDate: undefined }, 'ended'],
  [{ unlockDate: at(5), startDate: at(20) }, 'cantaccess'],
  [{ startDate: at(11) }, 'startinminutes', 11],
  [{ startDate: at(1.9) }, 'startshortly'],
  [{ startDate: at(-10) }, 'startshortly'],
  [{ startDate: at(-12) }, 'noparticipants'],
  [{ startDate: at(-12), participants: [{ id: 'eve', name: 'Eve' }] }, 'participantsleft'],
])('a call with %o is labelled "%s"', (change, text, minutes) => {
  expect(timeLabelOf({ ...scheduled, ...change }, colleague.user, NOW)).toMatchObject(
    minutes ? { text, minutes } : { text },
  );
});

it.each([
  ['en', '2024-04-05T14:30', undefined, '04/05/2024 02:30 PM'],
  ['de', '2024-04-05T14:30', '2024-04-05T15:00', '05.04.2024 14:30 - 15:00'],
  ['de', 'soon', undefined, ''],
])("writes a call's date in %s from %s until %s", (language, startDate, targetEndDate, text) => {
  expect(writeCallDate({ startDate, targetEndDate }, language).replace(/\s/g, ' ')).toBe(text);
});

// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import type { Participant } from '../../../../protocol/conference.ts';
import type { TextTable } from '../../../app/translations.ts';
import { member, towards } from '../controls/testing.tsx';
import { changesFor, choicesInUse, microphonesOf } from './remoteSettings.ts';
import { countText, menuFor, offeredActions, sortPresentersFirstModeratorsSecond } from './rules.ts';

type Skills = Participant['skills'];
const carl = member('Carl');
const t: TextTable = (key) => key;

it('lists moderators, referents, then the others by their letters', () => {
  const members = [
    member('anna'),
    member('Rita', { skills: { skin_referent: [] } }),
    member('Zoe'),
    member('Tom', { skills: { skin_moderator: [] } }),
  ];
  const names = members.toSorted(sortPresentersFirstModeratorsSecond).map(({ name }) => name);
  expect(names).toEqual(['Tom', 'Rita', 'Zoe', 'anna']);
});

it('counts up to 99', () => {
  expect([99, 100].map(countText)).toEqual([' (99)', ' (99+)']);
});

const everything: Skills = {
  invite: [],
  mute_session: towards('me', 'regular'),
  hand: towards('me', 'regular'),
};

it.each<[string, Skills, Participant[], boolean, string[]]>([
  ['a moderator', everything, [carl], true, ['feature', 'mute_session', 'hand']],
  ['a moderator who is alone', everything, [], true, ['feature']],
  ['a guest', { invite: [], mute_session: towards('me'), hand: towards('me') }, [carl], false, []],
])('offers %s what they may do to the whole call', (_, skills, others, mayInvite, names) => {
  const me = member('Eve', { skills });
  const offered = offeredActions({ me, connected: [me, ...others], mayInvite });
  expect(offered.map(({ action }) => action.name)).toEqual(names);
});

const all = towards('me', 'moderator', 'regular');
const moderating: Skills = {
  moderate_participant_role: all,
  kick: all,
  mute_session: all,
  request_remoteaccess: all,
};
const muted = member('Carl', { live: { ...carl.live, audio: { ...carl.live.audio, muted: true } } });
const nothing = { roles: [], settings: false, remove: false, mute: false };

it.each<[string, Skills, Participant, object | undefined]>([
  ['another', moderating, carl, { roles: ['moderator'], settings: true, remove: true, mute: true }],
  ['a muted one', moderating, muted, { roles: ['moderator'], settings: true, remove: true, mute: false }],
  ['oneself', moderating, member('Eve'), { ...nothing, roles: ['moderator'] }],
  ['a role that is out of reach', moderating, member('Carl', { roles: ['restricted'] }), undefined],
  [
    'one with every role',
    { moderate_participant_role: all },
    member('Carl', { roles: ['moderator', 'regular'] }),
    undefined,
  ],
  ['a helper', { request_remoteaccess: all }, carl, { ...nothing, settings: true }],
])("fills a row's menu for %s", (_, skills, row, offer) => {
  expect(menuFor(member('Eve', { skills }), row)).toEqual(offer);
});

const device = (deviceId: string, label = '') => ({ deviceId, label, kind: 'audioinput' as const });
const phone = {
  audio: [
    device('built-in'),
    device('headset'),
    device('NOTCONNECTED'),
    { deviceId: 'NOMICROPHONE', label: 'None' },
  ],
  selectedAudio: device('built-in'),
  isUsingFacingMode: true,
  possibleFacingModes: ['user', 'environment'],
  selectedFacingMode: 'environment',
  connectionQuality: 'LTE',
};

it('offers no way to disconnect another member', () => {
  expect(microphonesOf(phone).map(({ value }) => value)).toEqual(['built-in', 'headset', 'NOMICROPHONE']);
});

it('asks for what differs and nothing else', () => {
  expect(changesFor({}, choicesInUse({}), 'carl', t)).toEqual([]);
  expect(changesFor(phone, choicesInUse(phone), 'carl', t)).toEqual([]);
  const none = { ...phone, selectedVideo: { deviceId: 'NOCAMERA', label: 'No camera' } };
  expect(changesFor(none, { ...choicesInUse(none), camera: 'environment' }, 'carl', t)).toMatchObject([
    { name: 'change_device', params: { type: 'video', deviceId: 'environment' } },
  ]);
  const changes = changesFor(phone, { microphone: 'headset', camera: 'user', quality: 'EDGE' }, 'carl', t);
  expect(changes.map(({ params }) => params)).toEqual([
    { type: 'audio', content: 'microphone', deviceId: 'headset', label: '' },
    {
      type: 'video',
      content: 'camera',
      deviceId: 'user',
      label: 'conference.participants.dialog.quality.front-camera',
    },
    { qualityType: 'EDGE' },
  ]);
});

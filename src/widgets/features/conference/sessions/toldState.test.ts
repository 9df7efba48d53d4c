/*
 * Checks which actions `actionsFor` sends for a device state, given the server's state and what
 * was told before, and what it remembers as told last. A row's server state also serves as the
 * goal, so the two agree on sending and muting.
 */
import { expect, it } from 'vitest';

import type { DeviceState, SessionState } from '../../../../protocol/conference.ts';
import type { Wanted } from './steps.ts';
import { actionsFor, type Told } from './toldState.ts';

const ON = { send: true, muted: false, inError: false };
const MUTED = { ...ON, muted: true };
const BLOCKED = { ...MUTED, inError: true };
const NOT_SHOWN = { ...MUTED, send: false };

/**
 * An action is written as its name and the params that are true, so `muted: true, error: false`
 * reads "updated_session muted".
 */
const ABSENT = 'updated_session muted';
const REFUSED = 'updated_session muted error';
const HEARD = 'updated_session';

// When an unmute is granted but the device is busy, two actions follow in order: "muted_session"
// answers the unmute, then the report carries the error. A report equal to the one told before,
// such as "true false", isn't repeated.
it.each<[string, Partial<SessionState>, DeviceState, Told, string[], Told['last']]>([
  ['all is as the server says', ON, 'live', {}, [], undefined],
  ['it was renegotiated', ON, 'live', { report: 'outdated' }, [HEARD], undefined],
  ['none is chosen', ON, 'none', {}, [ABSENT], 'noDevice'],
  ['the browser refuses it', ON, 'refused', {}, [REFUSED], 'noDevice'],
  ['another program has it', ON, 'busy', {}, [REFUSED], 'noDevice'],
  ['it was unplugged', ON, 'lost', {}, [ABSENT], 'noDevice'],
  ['the browser still asks', ON, 'opening', {}, [ABSENT], 'noDevice'],
  [
    'the server has not heard that yet',
    ON,
    'none',
    { last: 'noDevice', report: 'true false' },
    [],
    'noDevice',
  ],
  ['it is refused after all', MUTED, 'refused', { last: 'noDevice' }, [REFUSED], 'noDevice'],
  ['it is there again', MUTED, 'live', { last: 'deviceFound' }, ['unmute_session'], 'unmute'],
  ['somebody else shows a picture by then', NOT_SHOWN, 'live', { last: 'deviceFound' }, [], 'deviceFound'],
  ['an unmute is on its way', MUTED, 'live', { last: 'unmute' }, [], 'unmute'],
  ['it was granted', ON, 'live', { last: 'unmute' }, ['unmuted_session'], undefined],
  ['it was granted, and fails', ON, 'busy', { last: 'unmute' }, ['muted_session', REFUSED], 'noDevice'],
  ['it was unblocked', { ...ON, inError: true }, 'live', {}, [HEARD], undefined],
  ['it is off after it was refused', BLOCKED, 'off', { last: 'mute' }, [ABSENT], 'mute'],
  ['a dialog has borrowed it', ON, 'lent', {}, [], undefined],
])('when %s', (_, known, device, told, words, last) => {
  // The device is open only when it is live and the server has it unmuted.
  const present = { device, isOpen: device === 'live' && !known.muted, known: known as SessionState };
  const answer = actionsFor('audio', known as Wanted, present, told);
  // Params that aren't exactly true, such as the type, drop out here.
  const said = answer.actions.map(({ name, params }) =>
    [name, ...Object.entries(params).flatMap(([key, value]) => (value === true ? key : []))].join(' '),
  );
  expect([said, answer.told.last]).toEqual([words, last]);
});

/*
 * Checks how a person's standing to a call follows from the call's record, its state and its
 * memory, and who counts as alone in it. A table of cases supplies just the facts that matter; the
 * test body builds state and memory from them and compares the standing together with whether such
 * a person belongs to the call.
 */
import { describe, expect, it } from 'vitest';

import type { Participant } from '../../../../src/protocol/conference.ts';
import { isAlone } from '../../../../src/shared/rules/standing.ts';
import { about, newMemory } from './memory.ts';
import { belongs, standingOf, type Identity, type Standing } from './standing.ts';

/**
 * Eve owns the call by account and address, and the called number equals the id of `customer` but
 * not that of `guest`. The last two have no `user`, so no account can identify them.
 */
const call = { owner: { _id: 'eve', name: 'Eve', email: 'eve@example.com' }, calledServiceID: '123456789' };
const eve: Identity = { id: 'eve@example.com', serviceId: '1', user: { _id: 'eve' } };
const tom: Identity = { id: 'tom@example.com', serviceId: '2', user: { _id: 'tom' } };
const customer: Identity = { id: '123456789', serviceId: '123456789' };
const guest: Identity = { id: '987654321', serviceId: '987654321' };

type Area = 'activeArea' | 'waitingArea' | 'absentArea';

interface Case {
  area?: Area;
  as?: Partial<Participant>;
  isAdmitted?: boolean;
  wasRemoved?: boolean;
  wasRefused?: boolean;
  invited?: string[];
  /** The address that the call knows them by. */
  formerly?: string;
}

/**
 * Puts the people into the one named area and leaves the others empty. Without an area nobody is
 * placed, even though the test passes a person each time.
 */
function stateWith(area: Area | undefined, ...people: Partial<Participant>[]) {
  const of = (name: Area) => ({
    isActive: true,
    features: [],
    participants: name === area ? (people as Participant[]) : [],
  });
  return { activeArea: of('activeArea'), waitingArea: of('waitingArea'), absentArea: of('absentArea') };
}

describe('how somebody stands to a call', () => {
  // Several cases settle which fact wins: a removal outweighs ownership, but knocking again
  // outweighs the removal. Tom is a colleague when the list names only `tim`, whereas a guest
  // without an account stays a stranger.
  it.each<[string, Identity, Case, Standing, boolean]>([
    ['is in it', tom, { area: 'activeArea', isAdmitted: true }, 'present', true],
    ['has lost the line', tom, { area: 'activeArea', as: { isTimedOut: true } }, 'cutOff', true],
    ['has lost it for longer', guest, { area: 'absentArea', isAdmitted: true }, 'cutOff', true],
    ['was let in just now', guest, { isAdmitted: true }, 'entering', true],
    ['has hung up', tom, { area: 'absentArea' }, 'left', true],
    ['has another address since', tom, { area: 'absentArea', formerly: 'tim@example.com' }, 'left', true],
    ['is rung back', tom, { area: 'absentArea', as: { calledAgain: 'ringing' } }, 'rung', true],
    ['was removed', tom, { area: 'absentArea', wasRemoved: true }, 'removed', false],
    ['was removed, though it is theirs', eve, { area: 'absentArea', wasRemoved: true }, 'removed', false],
    ['knocks after a removal', tom, { area: 'waitingArea', wasRemoved: true }, 'waiting', false],
    ['was refused', guest, { wasRefused: true }, 'refused', false],
    ['owns it and never came', { ...eve, id: 'new@example.com' }, {}, 'owner', true],
    ['was called by the number', customer, {}, 'called', true],
    ['was asked into it, and has not come', tom, { invited: ['tom'] }, 'invited', true],
    ['is a colleague', tom, { invited: ['tim'] }, 'colleague', false],
    ['has only the link', guest, {}, 'stranger', false],
  ])('somebody who %s', (_, person, facts, standing, isOneOfThem) => {
    const { area, as, invited, isAdmitted = false, wasRemoved, wasRefused, formerly = person.id } = facts;
    const memory = newMemory();
    if (area) Object.assign(about(memory, formerly), { account: person.user?._id, wasRemoved });
    if (wasRefused) about(memory, person.id).refusedAt = 1;
    if (isAdmitted) about(memory, person.id).admittedAs = '';
    const state = stateWith(area, { id: formerly, ...as });
    const found = standingOf({ call: { ...call, invited }, state, memory }, person);
    expect([found, belongs(found)]).toEqual([standing, isOneOfThem]);
  });

  // Somebody whose line is cut still counts as company, since they may return. The last check asks
  // about a person who isn't in the call: one member is there, but it isn't Eve, so she isn't
  // alone in it.
  it('nobody is alone with somebody who has merely lost their line', () => {
    expect(isAlone(stateWith('activeArea', tom), tom.id)).toBe(true);
    expect(isAlone(stateWith('activeArea', tom, { ...eve, isTimedOut: true }), tom.id)).toBe(false);
    expect(isAlone(stateWith('activeArea', tom), eve.id)).toBe(false);
  });
});

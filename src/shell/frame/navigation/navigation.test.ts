/*
 * Checks the rules behind the menu and the bottom bar: where the service entry leads, which
 * entries are disabled or hidden, which lists apply and how many buttons fit. The rules take plain
 * values, so no shell is set up.
 */
import { describe, expect, it } from 'vitest';

import {
  isActiveEntry,
  isDisabledEntry,
  isHiddenEntry,
  menuLists,
  slotsIn,
  targetOf,
  type MenuSituation,
} from './navigation.ts';

// Only the role `expert` leads to PROVIDE_SERVICE; a missing role is treated like any other and
// gets GET_SERVICE.
it.each([
  ['expert', 'PROVIDE_SERVICE'],
  ['technician', 'GET_SERVICE'],
  [undefined, 'GET_SERVICE'],
])('the service entry leads a %s to %s, and is active on either page', (role, page) => {
  expect(targetOf('REMOTE_SERVICE', role)).toBe(page);
  expect(isActiveEntry('REMOTE_SERVICE', page)).toBe(true);
  expect(isActiveEntry('REMOTE_SERVICE', 'CONTACTS')).toBe(false);
});

describe('an entry of the menu', () => {
  // The quiet starting point, in which no entry tested here is hidden or disabled. Each case
  // overrides just the fields it is about.
  const situation: MenuSituation = {
    isLoggedIn: true,
    isConferencePage: false,
    isInCall: false,
    members: 0,
    isWhiteboardBlocked: false,
    isRestricted: false,
  };
  const alone = { isInCall: true, members: 1 };
  const together = { isInCall: true, members: 2 };

  // The number of members matters only to entries that need company. Service entries look at
  // `isInCall` alone, so they are disabled with one member as well as with two.
  it.each([
    ['SCHEDULING', {}, false],
    ['SCHEDULING', alone, true],
    ['SCHEDULING', together, false],
    ['REMOTE_SERVICE', {}, false],
    ['REMOTE_SERVICE', together, true],
    ['GET_SERVICE', alone, true],
    ['EMPTY_WHITEBOARD', together, false],
    ['EMPTY_WHITEBOARD', { isWhiteboardBlocked: true }, true],
    ['CONTACTS', alone, false],
  ])('%s with %j is disabled: %s', (id, change, isDisabled) => {
    expect(isDisabledEntry(id, { ...situation, ...change })).toBe(isDisabled);
  });

  it('for the whiteboard is not there for guests outside a call', () => {
    const guest = { ...situation, isLoggedIn: false };
    expect(isHiddenEntry('EMPTY_WHITEBOARD', guest)).toBe(true);
    expect(isHiddenEntry('EMPTY_WHITEBOARD', { ...guest, isConferencePage: true })).toBe(false);
  });

  it.each(['BROWSER_SCREEN_SHARE', 'REMOTE_SETTINGS', 'EMPTY_WHITEBOARD'])(
    '%s is there unless the role is restricted',
    (id) => {
      // Runs the same id through both roles; the result `[false, true]` reads as shown for a full
      // role, hidden for a restricted one.
      const roles = [false, true].map((isRestricted) => isHiddenEntry(id, { ...situation, isRestricted }));
      expect(roles).toEqual([false, true]);
    },
  );
});

it('takes the usual list where a build has none', () => {
  const lists = menuLists({
    moduleList: [],
    settingModuleList: [],
    spacerModuleList: [],
    bottomModuleList: ['COOKIE'],
  });
  expect(lists.spacerModuleList).toEqual(['ANNOUNCEMENTS', 'INFORMATION_CENTER', 'LOGOUT']);
  expect(lists.bottomModuleList).toEqual(['COOKIE']);
});

// With slots of 80 px, 300 gives 3.75 and rounds to 4, and 260 gives 3.25 and rounds to 3. 200
// gives exactly 2.5, which Math.round takes up to 3.
it.each([
  [300, 4],
  [260, 3],
  [200, 3],
])('a bar of %i px has room for %i buttons', (width, slots) => {
  expect(slotsIn(width)).toBe(slots);
});

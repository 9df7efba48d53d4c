/*
 * Checks which identity an invited guest takes in a call, using a stubbed `auth`. Each case gives
 * `become` other participants and compares `getCurrentUserOrId` and `isOwn` with the party
 * expected.
 */
import { expect, test } from 'vitest';

import { createCallState } from './callState.ts';

const ADDRESS = { id: 'gina@example.org', name: 'Gina' };
const NUMBER = { id: '123456789', name: 'Gina' };

test.each([
  ['before the server has named the members', undefined, ADDRESS],
  ['whom the server names by their address', [ADDRESS], ADDRESS],
  ['whom it names by their number, beside the owner of the address', [ADDRESS, NUMBER], NUMBER],
])('an invited guest %s speaks as the one that the others see', (_, participants, own) => {
  const auth = {
    isLoggedIn: () => false,
    getCurrentUser: () => ({ email: ADDRESS.id, name: ADDRESS.name }),
    setCurrentUser() {},
    getServiceId: () => NUMBER.id,
  };
  const { become, facts } = createCallState({ auth, broadcasts: { send() {} } });
  become({ phase: 'established', call: { callID: 'c1', participants } });
  expect(facts.getCurrentUserOrId()).toEqual(own);
  // Compares objects: true in the first two cases, false in the third, where the address belongs
  // to another member.
  expect([facts.isOwn(own), facts.isOwn(ADDRESS)]).toEqual([true, own === ADDRESS]);
});

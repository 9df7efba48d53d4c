import type { CallRole } from '../../../protocol/calls.ts';
import { UNREGISTERED_NAME, type Party } from '../../../protocol/connection.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import { palette } from '../palette.ts';
import { callOf, NO_CALL, type CallLife } from './callLife.ts';
import { partyOf } from './partyOf.ts';

/** What everybody may know of the one call that this client can be in. */
export interface CallFacts {
  /** Empty while no call runs. */
  getCallID(): string;
  getDefaultInvitationID(): string;
  /** The call's audio room on the media server. */
  getFsRoomNumber(): string | number;
  /** The members as the server last reported them, this client among them. */
  members: Readable<Party[]>;
  getCallMembers(): Party[];
  /** One for each member. */
  getColors(output: string, conversion?: string): unknown[];
  getRole(): CallRole;
  setRole(role: CallRole): void;
  /**
   * This client's party: the signed-in user, the guest as the server or the join page names them, or this client's
   * number.
   */
  getCurrentUserOrId(): Party;
  /** Which part of its way a call has come. */
  life: Readable<CallLife>;
  /** Whether a party is this client, by its address or by its number. */
  isOwn(party: Pick<Party, 'id'>): boolean;
}

/** What only call control itself changes. */
export interface CallState {
  facts: CallFacts;
  become(life: CallLife): void;
  /** Anything but a list leaves the members as they are. */
  setMembers(participants: unknown): void;
}

interface Needs {
  auth: Pick<Auth, 'isLoggedIn' | 'getCurrentUser' | 'setCurrentUser' | 'getServiceId'>;
  broadcasts: Pick<Broadcasts, 'send'>;
}

export function createCallState({ auth, broadcasts }: Needs): CallState {
  const members = state<Party[]>([]);
  const life = state(NO_CALL);
  const current = () => callOf(life.get());
  let role: CallRole = 'sender';

  function setRole(next: CallRole) {
    role = next;
    broadcasts.send('callControl:changeRole', next);
  }

  /** A server may list an invited guest by their service number, because another member can have the same address. */
  const isNumbered = () =>
    !auth.isLoggedIn() && members.get().some(({ id }) => id !== '' && id === auth.getServiceId());

  function setMembers(participants: unknown) {
    if (Array.isArray(participants)) members.set(participants.flatMap((one) => partyOf(one) ?? []));
  }

  return {
    facts: {
      life,
      getCallID: () => current()?.callID ?? '',
      getDefaultInvitationID: () => current()?.defaultInvitationID ?? '',
      getFsRoomNumber: () => current()?.fsRoomNumber ?? '',
      members,
      getCallMembers: members.get,
      getColors: (output, conversion = 'rgba') =>
        palette({ amount: members.get().length, output, conversion }),
      getRole: () => role,
      setRole,
      getCurrentUserOrId() {
        const { email = '', name = '' } = auth.getCurrentUser();
        const number = auth.getServiceId() ?? '';
        if (auth.isLoggedIn()) return { id: email, name };
        if (!current() || !email) return { id: number, name: UNREGISTERED_NAME };
        return { id: isNumbered() ? number : email, name };
      },
      isOwn: ({ id }) => id === auth.getServiceId() || (id === auth.getCurrentUser().email && !isNumbered()),
    },
    become(next) {
      const call = callOf(next);
      const isOther = call !== current();
      life.set(next);
      if (!isOther) return;
      if (call) return setMembers([call.participants].flat());
      if (!auth.isLoggedIn()) auth.setCurrentUser({});
      members.set([]);
      setRole('sender');
    },
    setMembers,
  };
}

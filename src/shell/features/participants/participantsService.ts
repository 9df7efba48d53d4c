import { UNREGISTERED_NAME } from '../../../protocol/connection.ts';
import type { JoinRequest } from '../../../protocol/ringing.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { initialsOf } from '../../core/auth/auth.ts';
import type { Shell } from '../../core/shell.ts';

/** A member, or somebody who wants to become one. */
export interface ParticipantEntry extends Partial<Omit<JoinRequest, 'name'>> {
  id: string;
  /** Null for a guest who gave none. */
  name: string | null;
  initials: string;
  color?: string;
}

/** Knows who is in the running call, and who waits to be let in. */
export interface ParticipantsService {
  lists: Readable<{ inCall: ParticipantEntry[]; invited: ParticipantEntry[] }>;
  /** Asks who waits; at the start of each call. */
  initialize(): void;
  /** Only experts let others in. */
  mayAnswer(): boolean;
  accept(email: string): Promise<void>;
  decline(email: string): Promise<void>;
  hasJoinRequests(): boolean;
}

type Needs = Pick<Shell, 'auth' | 'broadcasts' | 'callControl' | 'line' | 'logger' | 'socket'>;

function isJoinRequest(value: unknown): value is JoinRequest {
  const { name, email } = fieldsOf(value);
  return typeof (name ?? '') === 'string' && typeof email === 'string';
}

function nameplate({ id, name }: { id: string; name?: string | null }) {
  const ownName = name && name !== UNREGISTERED_NAME ? name : null;
  // The initials of a service number are its first two digits, however it is spaced.
  return { name: ownName, initials: initialsOf(ownName ?? id.replaceAll(' ', '')) };
}

export function createParticipantsService(needs: Needs): ParticipantsService {
  const { auth, broadcasts, callControl, line, logger, socket } = needs;

  function getCallMembers(): ParticipantEntry[] {
    const colors = callControl.getColors('string');
    return callControl.getCallMembers().map((member, place) => ({
      id: member.id,
      ...nameplate(member),
      color: String(colors[place] ?? 'rgba(255, 0, 0, 1)'),
    }));
  }

  const lists = state({ inCall: getCallMembers(), invited: [] as ParticipantEntry[] });
  const mayAnswer = () => auth.isLoggedIn() && auth.getRole() === 'expert';

  function initialize() {
    const callID = callControl.getCallID();
    if (!auth.isLoggedIn() || !callID) return;
    socket.emit('scheduling:get-invitations', { from: callControl.getCurrentUserOrId(), callID });
  }

  const answer = (isAllowedToJoin: boolean) => async (email: string) => {
    if (!email) {
      logger.error('Invalid params: ', email, isAllowedToJoin);
      throw new Error('The request names nobody.');
    }
    const callID = callControl.getCallID();
    if (!mayAnswer() || !callID || !socket.connected) throw new Error('The request cannot be answered now.');
    const from = callControl.getCurrentUserOrId();
    socket.emit('scheduling:invite-response', { from, email, callID, isAllowedToJoin });
  };

  callControl.members.watch(() => lists.set({ ...lists.get(), inCall: getCallMembers() }));
  socket.on('scheduling:invitations', (requests) => {
    const waiting = Array.isArray(requests) && callControl.getCallID() ? requests.filter(isJoinRequest) : [];
    const invited = waiting.map((request) => ({
      ...request,
      ...nameplate({ ...request, id: request.email }),
    }));
    lists.set({ ...lists.get(), invited });
  });
  broadcasts.on('callControl:callEnded', () => lists.set({ inCall: [], invited: [] }));
  // Somebody may have knocked while the line was down.
  line.onBack(initialize);

  return {
    lists,
    initialize,
    mayAnswer,
    accept: answer(true),
    decline: answer(false),
    hasJoinRequests: () => lists.get().invited.length > 0,
  };
}

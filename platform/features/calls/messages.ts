import { CALL_MESSAGE_METHODS, type CallMessage } from '../../../src/protocol/calls.ts';
import type { SkillName } from '../../../src/protocol/conference.ts';
import type { Received } from '../../../src/protocol/connection.ts';
import type { BoardStep } from '../../../src/protocol/whiteboard.ts';
import { holdsSkill } from '../../../src/shared/rules/permissions.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import type { Sender } from '../../core/people/presence.ts';
import type { Client } from '../../core/sockets.ts';
import { createCalls } from './calls.ts';
import { createConferences } from './conference/conferences.ts';
import { memberOf } from './conference/memory.ts';
import { participantIn } from './conference/state.ts';

/**
 * All messages of these modules must arrive: a member who missed one stroke would have another board than the others
 * for good.
 */
const LASTING = new Set(['whiteboard', 'chat']);

/**
 * Whether a message must arrive also after a lost line. This holds for the modules above, and for messages with an id,
 * which their sender repeats until it has them back itself.
 */
const lasts = ({ module, body }: CallMessage) =>
  LASTING.has(module) || fieldsOf(body).messageID !== undefined;

/** What changes a whiteboard for everybody. Its goodbye closes it. */
const FOR_WHOLE_BOARD: unknown[] = ['DRAW', 'UNDO', 'REDO', 'CLEAR', 'BYE'] satisfies (
  | BoardStep['message']
  | 'BYE'
)[];

/** Requests to the member who shows their picture, with the skill that each needs. */
const ASKED_OF_SENDER = new Map<unknown, SkillName>([
  ['REMOTESNAPSHOT', 'publish_snapshot'],
  ['REMOTEQUALITY', 'request_remoteaccess'],
  ['SETREMOTEQUALITY', 'request_remoteaccess'],
  ['PERMISSIONREQUEST', 'request_remoteaccess'],
]);

/** The skill that a member needs for what this message does at the others. The screens offer it by the same skill. */
function skillFor({ method, module, body }: Pick<CallMessage, 'method' | 'module' | 'body'>) {
  const { action, message, aMsg } = fieldsOf(body);
  const asked = ASKED_OF_SENDER.get(action);
  if (asked) return asked;
  // Everybody else then stops sending.
  if (body === 'cameraClaimed') return 'claim_session';
  if (module === 'pointer') return 'pointer';
  // The second of these offers a running 3D viewer to those who come later. Clients take both for an invitation.
  const opensForAll = method === 'INVITE' || message === 'JOINEDAFTERVIEWERSTARTED';
  const changesForAll = module === 'cadViewer' ? aMsg !== undefined : FOR_WHOLE_BOARD.includes(message);
  return opensForAll || changesForAll ? 'feature' : undefined;
}

/** Relays what the members of a call tell each other. */
export const callMessages: LiveFamily = (live, { presence, service }) => {
  const calls = service(createCalls);
  const conferences = service(createConferences);

  // The others hear of everybody who leaves, also of somebody whose client can say nothing any more.
  conferences.onMember(({ _id }, { id, name }, isThere) => {
    const conference = conferences.find(_id);
    if (isThere || !conference) return;
    const { callID, participants } = conferences.members(conference);
    conferences.tellOthers(conference, id, 'callControl:callMessage', {
      from: { id, name },
      callID,
      method: 'BYE',
      module: 'conference',
      body: { participants },
    });
  });

  const relay =
    (isEchoed: boolean) =>
    (
      { callID, method: asked, module, body }: Received<'callControl:callMessage'>,
      { id }: Sender,
      client: Client,
    ) => {
      const conference = conferences.find(textOf(callID));
      const method = CALL_MESSAGE_METHODS.find((known) => known === asked);
      if (!conference || !method || typeof module !== 'string') return;
      if (method === 'BYE' && module === 'conference')
        return conferences.isOvertaken(conference, id, client)
          ? undefined
          : conferences.leave(conference, id);
      if (method === 'REFDATA' && memberOf(conference, id))
        calls.refer(conference.callID, fieldsOf(body).refdata);

      const from = participantIn(conference.state, 'activeArea', id);
      const skill = skillFor({ method, module, body });
      if (!from || (skill && !holdsSkill(skill, from))) return;
      const message: CallMessage = {
        from: { id, name: from.name },
        callID: conference.callID,
        method,
        module,
        // Clients take the members from a goodbye.
        body:
          method === 'BYE'
            ? { ...fieldsOf(body), participants: conferences.members(conference).participants }
            : body,
      };
      const hearers = conference.state.activeArea.participants
        .map((other) => other.id)
        .filter((other) => other !== id || (isEchoed && method !== 'BYE'));
      if (lasts(message)) conferences.pass(conference, hearers, 'callControl:callMessage', message);
      else for (const hearer of hearers) presence.send(hearer, 'callControl:callMessage', message);
    };

  live.known('callControl:callMessage', relay(true));
  live.known('callControl:broadcastCallMessage', relay(false));
};

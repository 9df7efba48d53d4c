import type { ArAction, ArFlag, ArViewRequest } from '../../../protocol/ar.ts';
import type { SentAction } from '../../../protocol/conference.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

/** One thing that the conference screen is to send as its own. */
export type Forwarded = { ar: ArAction } | { conference: SentAction };

interface Reading {
  forward: Forwarded[];
  error?: string;
}

const destination = 'me';

const closeAr: Forwarded = {
  conference: { name: 'feature', destination, params: { feature: 'ar', open: false } },
};

/** The view carried the sound: the screen goes on as muted as the view was. */
const microphoneAs = (isMuted: boolean): Forwarded => ({
  conference: isMuted
    ? { name: 'mute_session', destination, params: { type: 'audio' } }
    : { name: 'unmute_session', destination, params: { type: 'audio', content: 'microphone' } },
});

function readFlag(verb: 'CREATE' | 'UPDATE' | 'DELETE', flag: unknown): Reading {
  const error = `UNABLE TO ${verb} FLAG DUE TO MISSING PARAMS`;
  if (!flag) return { forward: [], error };
  const given = fieldsOf(flag);
  // Whatever kind of id the view has got from the server goes back to it.
  const id = (given.id || 0) as ArFlag['id'];
  const label = typeof given.label === 'string' ? given.label : '';
  const ar: ArAction =
    verb === 'DELETE'
      ? { name: 'delete_flag', destination, params: { id } }
      : { name: verb === 'CREATE' ? 'create_flag' : 'update_flag_label', destination, params: { label, id } };
  const isWhole = id === given.id && (verb === 'DELETE' || label !== '');
  return { forward: [{ ar }], ...(!isWhole && { error }) };
}

/** What a request of the native view means for the conference screen; nothing for a name that it doesn't know. */
export function readRequest({ name, params, isAudioMuted }: ArViewRequest): Reading | undefined {
  switch (name) {
    case 'create_flag':
      return readFlag('CREATE', params?.flag);
    case 'update_flag':
      return readFlag('UPDATE', params?.flag);
    case 'delete_flag':
      return readFlag('DELETE', params?.flag);
    case 'stop_ar':
      return {
        forward: [microphoneAs(isAudioMuted === true), { ar: { name, destination, params: {} } }, closeAr],
      };
    case 'hangup':
      // After the hang-up the screen belongs to no call whose AR it could close.
      return { forward: [closeAr, { conference: { name: 'hang_up', destination, params: {} } }] };
    default:
      return undefined;
  }
}

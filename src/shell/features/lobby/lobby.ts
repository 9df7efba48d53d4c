import type { CallAccess } from '../../../protocol/calls.ts';
import type { ContactRecord } from '../../../protocol/contacts.ts';
import { ANY_LINE, deliver } from '../../../shared/requests/deliver.ts';
import { createRequestNames } from '../../../shared/requests/requestNames.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Shell } from '../../core/shell.ts';

const LobbyShareDialog = lazyPart(() => import('./LobbyShareDialog.tsx'));

/** Calls of several people that begin at once. */
export interface Lobby {
  /** A call that is no longer wanted when it has been made is ended, since others may be asked into it already. */
  create(participants: readonly Partial<ContactRecord>[], signal?: AbortSignal): Promise<CallAccess>;
  /** Enters it through the join page. */
  join(call: Partial<CallAccess>): Promise<void>;
  /** Shows its link. */
  share(call: CallAccess): void;
}

type Needs = Pick<Shell, 'auth' | 'dialogs' | 'feature' | 'ofSignIn' | 'toast'>;

const FORBIDDEN = { status: 403, message: 'Forbidden' };

export function createLobby({ auth, dialogs, feature, ofSignIn, toast }: Needs): Lobby {
  const requestNames = createRequestNames();

  async function join({ callID, defaultInvitationID }: Partial<CallAccess>) {
    if (!callID || !defaultInvitationID) {
      toast.show({ text: 'views.lobby.error.missingConferenceId', type: 'error' });
      throw new Error('Missing Conference ID');
    }
    const joinID = `${callID}/${defaultInvitationID}`;
    if (!feature.open('JOIN', { joinID, role: 'receiver', joinPerIntent: null, autoJoin: true }))
      throw FORBIDDEN;
  }

  return {
    async create(participants, signal) {
      if (!feature.getFeature('LOBBY').isAccessable()) throw FORBIDDEN;
      const uuid = requestNames.of(participants.map(({ _id }) => _id).join());
      signal?.addEventListener('abort', requestNames.answered);
      const { http } = ofSignIn();
      const query = { userId: auth.getCurrentUser()._id };
      const body = { participants, obj: true, uuid } as const;
      const call = await deliver(() => http.call('POST /api/v1/calls', { query, body }), { line: ANY_LINE });
      if (signal?.aborted) {
        await deleteSurely(() => http.call('DELETE /api/callControl/:callID', { callID: call.callID }));
        throw signal.reason;
      }
      requestNames.answered();
      return call;
    },
    join,
    share(localLobby) {
      dialogs
        .show(LobbyShareDialog, { localLobby }, { escapeToClose: false })
        .then(() => join(localLobby))
        .catch(() => {});
    },
  };
}

import type { CadMessage } from '../../../../protocol/cadViewer.ts';
import type { Party } from '../../../../protocol/connection.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';

interface Owner {
  signal: AbortSignal;
  modelId: string;
  send(body: CadMessage): void;
  brief(): void;
}

/** The owner's side of a join: each member is asked about once at a time, and always gets an answer. */
export function createJoinRequests(shell: Shell, { signal, modelId, send, brief }: Owner) {
  const { callControl, dialogs, http, logger, texts, toast } = shell;
  const asking = new Map<string, AbortController>();
  signal.addEventListener('abort', () => asking.forEach((request) => request.abort()));

  async function admits({ id, name }: Party, request: AbortSignal) {
    const question = {
      title: texts.t('dialog.cadViewer.joinrequest.title'),
      text: `${name} (${id}) ${texts.t('dialog.cadViewer.joinrequest.text')}`,
      ok: texts.t('dialog.cadViewer.accept'),
      cancel: texts.t('dialog.cadViewer.decline'),
    };
    if (!(await isAgreed(dialogs, question, { signal: request }))) return false;
    try {
      const share = { callID: callControl.getCallID(), member: id, id: modelId, signal: request };
      await http.call('POST /api/cadModels/sharedModelInCall/:callID/:member/:id', share);
      return true;
    } catch (error) {
      if (request.aborted) return false;
      logger.error(error);
      toast.show({ text: 'dialog.cadViewer.toast.modelNotShared', type: 'error' });
      return false;
    }
  }

  return {
    async answer(member: Party) {
      if (asking.has(member.id)) return;
      const request = new AbortController();
      asking.set(member.id, request);
      const isAdmitted = await admits(member, request.signal);
      asking.delete(member.id);
      if (request.signal.aborted) return;
      if (isAdmitted) brief();
      send({ message: isAdmitted ? 'JOINPEER' : 'JOINDECLINED', id: member.id });
    },
    /** The member has left the call. */
    withdraw: (id: string) => asking.get(id)?.abort(),
  };
}

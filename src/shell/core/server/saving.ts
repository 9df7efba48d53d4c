import type { KeptWork, SavedWork, Saving } from '../../../protocol/bridge.ts';
import { exchange, type Answer } from '../../../shared/requests/exchange.ts';
import { deleteReplaced } from '../../../shared/requests/replacedFile.ts';
import type { Auth } from '../auth/auth.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Texts } from '../texts/texts.ts';
import type { Http } from './http.ts';

interface Needs {
  auth: Pick<Auth, 'getCurrentUser'>;
  http: Pick<Http, 'call'>;
  keptWork: Pick<KeptWork, 'drop'>;
  texts: Pick<Texts, 't'>;
  toast: Pick<Toast, 'show'>;
}

/** Long enough to read what to do. */
const UNSAVED_DELAY = 8000;

/** Comes with the first embedded page: when somebody saves, an update of the server may have taken later code away. */
export function createSaving({ auth, http, keptWork, texts, toast }: Needs): Saving {
  const running = new Map<string, Promise<void>>();
  const me = () => auth.getCurrentUser()._id;

  async function follow({ name, title, isLeft, replaced }: SavedWork, answer: Promise<Answer>) {
    const author = me();
    const isSaved = await answer.then(({ status }) => status >= 200 && status < 400).catch(() => false);
    // Another person's work may have the same name.
    if (!isLeft() || me() !== author) return;
    if (isSaved) {
      keptWork.drop(name);
      for (const id of replaced?.ids ?? []) deleteReplaced(http, id, replaced!.mark).catch(console.error);
    }
    toast.show({
      text: texts.t(isSaved ? 'general.label.savedWork' : 'general.label.unsavedWork', { name: title }),
      type: isSaved ? 'success' : 'error',
      ...(!isSaved && { delay: UNSAVED_DELAY }),
    });
  }

  function note(name: string, sent: Promise<unknown>) {
    const end = sent
      .catch(() => {})
      .then(() => {
        if (running.get(name) === end) running.delete(name);
      });
    running.set(name, end);
  }

  return {
    send(work, url, request) {
      const answer = exchange(url, request, {});
      note(work.name, follow(work, answer));
      return answer;
    },
    sendLast(name, url, request) {
      const answer = exchange(url, { ...request, keepalive: true }, {});
      note(name, answer);
      return answer;
    },
    ended: async (name) => running.get(name),
  };
}

import { lookAgain } from '../../../shared/requests/lookAgain.ts';
import { isAnswer } from '../../core/server/http.ts';
import type { Shell } from '../../core/shell.ts';
import { isOwn, newestFirst } from '../files/rules.ts';

/** In ms, for one look. */
const PATIENCE = 10_000;
/** What else somebody may have stored in the same moment. */
const MOST = 3;

interface Picture {
  callID: string;
  /** As a data address. */
  data: string;
}

async function shows(stored: Blob, { data }: Picture): Promise<boolean> {
  const sent = atob(data.slice(data.indexOf(',') + 1));
  if (stored.size !== sent.length) return false;
  const bytes = new Uint8Array(await stored.arrayBuffer());
  return bytes.every((byte, place) => byte === sent.charCodeAt(place));
}

/**
 * Sends a picture that becomes one of the person's photos. Without an answer it may be there: only their newest photos,
 * which the server names as it likes, can tell whether it has to be called failed and sent again.
 */
export function createStoreOnce({ auth, http }: Pick<Shell, 'auth' | 'http'>) {
  let unanswered: Picture | undefined;
  /** Photos that show something else. */
  const others = new Set<string>();

  async function isThere(picture: Picture): Promise<boolean> {
    const signal = AbortSignal.timeout(PATIENCE);
    const photos = await http.call('GET /api/files/photos', { signal });
    const me = auth.getCurrentUser()._id;
    const own = photos.filter((file) => isOwn(file, me) && (file.metadata?.callID ?? '') === picture.callID);
    for (const { _id: id } of newestFirst(own).slice(0, MOST)) {
      if (others.has(id)) continue;
      if (await shows(await http.call('GET /api/files/get/:id', { id, isFile: true, signal }), picture))
        return true;
      others.add(id);
    }
    return false;
  }

  return async (picture: Picture, send: () => Promise<unknown>, signal?: AbortSignal): Promise<void> => {
    const isSame = unanswered?.data === picture.data && unanswered.callID === picture.callID;
    if (isSame && (await isThere(picture).catch(() => false))) return;
    unanswered = undefined;
    try {
      await send();
    } catch (error) {
      if (isAnswer(error)) throw error;
      unanswered = picture;
      if (!(await lookAgain(() => isThere(picture), signal))) throw error;
    }
  };
}

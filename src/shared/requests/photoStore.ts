import type { FileRecord } from '../../protocol/files.ts';
import { untilUp, type Line } from '../line.ts';
import { isOwn, newestFirst } from '../rules/fileRecords.ts';
import { deliver } from './deliver.ts';
import { RequestError } from './RequestError.ts';

/** In ms, for the look before a picture is sent again. People who save a picture wait for it, mostly in a call. */
const PATIENCE = 15_000;
/** How many photos to compare: others may be stored in the same moment. */
const MOST = 3;

interface Picture {
  callID: string;
  /** The picture as a data address. */
  data: string;
  /** Somebody else has begun to send it, and can't wait for the answer. */
  isUnderWay?: boolean;
}

/** How one of the two applications reads the photos of its user. */
export interface Photos {
  line: Pick<Line, 'isUp'>;
  /** The signed-in user. Guests have no photos of their own. */
  me(): string | undefined;
  list(signal: AbortSignal): Promise<readonly FileRecord[]>;
  get(id: string, signal: AbortSignal): Promise<Blob>;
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
export function createPhotoStore(photos: Photos) {
  let unanswered: Picture | undefined;
  /** Photos that show something else. */
  const others = new Set<string>();

  async function isThere(picture: Picture, signal: AbortSignal): Promise<boolean> {
    const isMeant = (file: FileRecord) =>
      isOwn(file, photos.me()) && (file.metadata?.callID ?? '') === picture.callID;
    const own = (await photos.list(signal)).filter(isMeant);
    for (const { _id: id } of newestFirst(own).slice(0, MOST)) {
      if (others.has(id)) continue;
      if (await shows(await photos.get(id, signal), picture)) return true;
      others.add(id);
    }
    return false;
  }

  return async (
    picture: Picture,
    send: () => Promise<unknown>,
    signal = new AbortController().signal,
  ): Promise<void> => {
    // Of a guest's picture nobody can tell whether it is there, so it goes out once.
    if (!photos.me())
      return void (await deliver(send, { line: photos.line, find: async () => null, signal }));
    const delivery = {
      line: photos.line,
      async find(end: AbortSignal) {
        unanswered = picture;
        return isThere(picture, end);
      },
      signal,
    };
    const isSame = unanswered?.data === picture.data && unanswered.callID === picture.callID;
    if (isSame) {
      await untilUp(photos.line, signal);
      if (await isThere(picture, AbortSignal.timeout(PATIENCE)).catch(() => false)) return;
    } else if (picture.isUnderWay) {
      const lost = () => Promise.reject(new RequestError(0));
      if (await deliver(lost, delivery).catch(() => false)) return;
    }
    unanswered = undefined;
    await deliver(send, delivery);
  };
}

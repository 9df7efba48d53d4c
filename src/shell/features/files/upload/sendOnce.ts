import type { FileRecord } from '../../../../protocol/files.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { deliver, UnknownOutcome } from '../../../../shared/requests/deliver.ts';
import { isAnswer } from '../../../../shared/requests/RequestError.ts';
import { newSince } from '../../../../shared/requests/surely.ts';
import type { Shell } from '../../../core/shell.ts';
import { isOwn } from '../rules.ts';
import { dropTargetOf, type Chosen, type FileList } from './rules.ts';

interface Upload {
  owner: string | undefined;
  list: FileList;
  name: string;
  size: number;
  /** What goes with it, such as the call that it is for. */
  fields: string;
  /** What the list has got since. */
  added?: Awaited<ReturnType<typeof newSince<FileRecord>>>;
  /** Others of the same name that were under way at the same time. */
  rivals: Upload[];
  /** How often it was sent without an answer so far. Each time may have made a file. */
  open: number;
}

/**
 * Sends a file once, however often the answer gets lost: an upload without one may have arrived, so the person's files are
 * looked through before it is called failed or sent again. When the line was lost, it goes out again over the next one.
 */
export function createSendOnce(needs: Pick<Shell, 'auth' | 'fileService' | 'http' | 'line'>) {
  const { auth, fileService, http, line } = needs;
  const running = new Set<Upload>();
  const unanswered = new Set<Upload>();
  /** The files that known uploads have become. */
  const taken = new Set<unknown>();
  /** Asked once for all that are sent together. */
  const before = new Map<string, ReturnType<typeof newSince<FileRecord>>>();

  function addedTo({ owner, list }: Upload) {
    const place = `${owner} ${list}`;
    const added =
      before.get(place) ??
      newSince<FileRecord>((signal) =>
        deliver((life) => http.call(list, { signal: life }), { line, signal }),
      );
    before.set(place, added);
    return added;
  }

  function settle(upload: Upload, id: unknown) {
    upload.open--;
    taken.add(id);
  }

  /** Whether one of the files can only be this upload's. `null` when nobody can know. */
  async function isThere(upload: Upload, signal?: AbortSignal): Promise<boolean | null> {
    const { added, name, owner, rivals } = upload;
    const files = await added?.(signal);
    if (!files) return null;
    const own = files.filter((file) => file.filename === name && isOwn(file, owner) && !taken.has(file._id));
    if (own.length <= rivals.reduce((sum, { open }) => sum + open, 0)) return false;
    settle(upload, own[0]?._id);
    return true;
  }

  async function attempt(upload: Upload, send: () => Promise<unknown>, signal: AbortSignal) {
    const isSame = (one: Upload) =>
      (['owner', 'list', 'name', 'size', 'fields'] as const).every((fact) => one[fact] === upload[fact]);
    for (const earlier of [...unanswered].filter(isSame))
      // Nothing is sent without this answer, so it may take its time.
      if (await isThere(earlier, signal)) return;
    const sendIt = async () => {
      upload.added ??= await addedTo(upload);
      upload.open++;
      try {
        settle(upload, fieldsOf(await send())._id);
      } catch (error) {
        if (isAnswer(error)) upload.open--;
        else unanswered.add(upload);
        throw error;
      }
    };
    let isUnknown = false;
    const find = async (end: AbortSignal) => {
      const isFound = await isThere(upload, end);
      isUnknown = isFound === null;
      // Where nobody can know, and the line was lost, the file rather comes twice than never.
      return isFound ?? false;
    };
    await deliver(sendIt, { line, find, signal }).catch((error: unknown) => {
      throw isUnknown && !isAnswer(error) ? new UnknownOutcome(error) : error;
    });
  }

  /** Rejects when the server has refused the file, or hasn't got it. */
  return async (
    file: Chosen,
    params: Record<string, string>,
    send: () => Promise<unknown>,
    signal: AbortSignal,
  ): Promise<void> => {
    const { name, size } = file;
    const list = dropTargetOf(fileService.fileConfig.get(), file)?.list;
    if (!list) return void (await send());
    const rivals = [...running].filter((other) => other.name === name);
    const owner = auth.getCurrentUser()._id;
    const fields = JSON.stringify(params);
    const upload: Upload = { owner, list, name, size, fields, rivals, open: 0 };
    for (const rival of rivals) rival.rivals.push(upload);
    if (running.size === 0) before.clear();
    running.add(upload);
    try {
      await attempt(upload, send, signal);
    } finally {
      running.delete(upload);
    }
  };
}

import type { FileRecord } from '../../../../protocol/files.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { lookAgain } from '../../../../shared/requests/lookAgain.ts';
import { isAnswer } from '../../../core/server/http.ts';
import type { Shell } from '../../../core/shell.ts';
import { isOwn } from '../rules.ts';
import { dropTargetOf, type Chosen, type FileList } from './rules.ts';

/** In ms, for a list. */
const PATIENCE = 5000;

interface Upload {
  owner: string | undefined;
  list: FileList;
  name: string;
  size: number;
  /** What goes with it, such as the call that it is for. */
  fields: string;
  /** The ids of what the list held before, if it came. */
  known?: ReadonlySet<string>;
  /** Others of the same name that were under way at the same time. */
  rivals: Upload[];
  /** It was refused, or it is known which file it has become. */
  isSettled: boolean;
}

/**
 * Sends a file once, however often the answer gets lost: an upload without one may have arrived, so the person's files are
 * looked through before it is called failed or sent again.
 */
export function createSendOnce({ auth, fileService, http }: Pick<Shell, 'auth' | 'fileService' | 'http'>) {
  const running = new Set<Upload>();
  const unanswered: Upload[] = [];
  /** The files that known uploads have become. */
  const taken = new Set<unknown>();
  /** Asked once for all that are sent together. */
  const before = new Map<string, Promise<Set<string> | undefined>>();

  async function filesIn(list: FileList, signal?: AbortSignal): Promise<FileRecord[]> {
    const files: FileRecord[] = await http.call(list, { signal });
    return files.filter((file) => file?._id);
  }

  function idsBefore({ owner, list }: Upload) {
    const place = `${owner} ${list}`;
    const asked =
      before.get(place) ??
      filesIn(list, AbortSignal.timeout(PATIENCE)).then(
        (files) => new Set(files.map(({ _id }) => _id)),
        () => undefined,
      );
    before.set(place, asked);
    return asked;
  }

  function settle(upload: Upload, id: unknown) {
    upload.isSettled = true;
    taken.add(id);
  }

  /** Whether one of the files can only be this upload's. */
  function isAmong(files: FileRecord[], upload: Upload): boolean {
    const { known, name, owner, rivals } = upload;
    const fresh = files.filter(
      (file) => file.filename === name && isOwn(file, owner) && !known?.has(file._id) && !taken.has(file._id),
    );
    if (!known || fresh.length <= rivals.filter(({ isSettled }) => !isSettled).length) return false;
    settle(upload, fresh[0]?._id);
    return true;
  }

  async function attempt(upload: Upload, send: () => Promise<unknown>, signal?: AbortSignal) {
    const { list } = upload;
    const isSame = (one: Upload) =>
      (['owner', 'list', 'name', 'size', 'fields'] as const).every((fact) => one[fact] === upload[fact]);
    const earlier = unanswered.filter(isSame);
    if (earlier.length > 0) {
      // Nothing is sent without this answer, so it may take its time.
      const files = await filesIn(list, signal);
      if (earlier.some((one) => isAmong(files, one))) return void (upload.isSettled = true);
    }
    upload.known = await idsBefore(upload);
    try {
      settle(upload, fieldsOf(await send())._id);
    } catch (error) {
      upload.isSettled = isAnswer(error);
      if (upload.isSettled) throw error;
      if (!upload.known) throw error;
      unanswered.push(upload);
      const look = async () => isAmong(await filesIn(list, AbortSignal.timeout(PATIENCE)), upload);
      if (!(await lookAgain(look, signal))) throw error;
    }
  }

  /** Rejects when the file was refused, or isn't there. */
  return async (
    file: Chosen,
    params: Record<string, string>,
    send: () => Promise<unknown>,
    signal?: AbortSignal,
  ): Promise<void> => {
    const { name, size } = file;
    const list = dropTargetOf(fileService.fileConfig.get(), file)?.list;
    if (!list) return void (await send());
    const rivals = [...running].filter((other) => other.name === name);
    const owner = auth.getCurrentUser()._id;
    const fields = JSON.stringify(params);
    const upload: Upload = { owner, list, name, size, fields, rivals, isSettled: false };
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

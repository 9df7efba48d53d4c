import { useCallback, useContext, useId, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';

import type { FileRecord } from '../../protocol/files.ts';
import { inLines, REFUSAL_TIME, type FileNotice } from '../../shared/inLines.ts';
import { deliver } from '../../shared/requests/deliver.ts';
import { isAnswer } from '../../shared/requests/RequestError.ts';
import { useValue } from '../hooks/useValue.ts';
import { useKit } from '../kit.ts';
import { measurePicture } from './measurePicture.ts';
import { createQueue } from './queue.ts';
import { refusalOf } from './refusal.ts';
import { RunningUploadsContext, useRunningUploads, type Upload } from './runningUploads.ts';
import { sendFile } from './sendFile.ts';

export interface UploadTarget {
  /** Where files are sent: `<server>/api/files/`. */
  url: string;
  /** What the editor can use; the server's rules may allow less. */
  wantedMimeTypes: string[];
  additionalMetadata?: object;
  /**
   * The name of this area among an editor's. When the area was closed and opens again, it shows its uploads by this
   * name.
   */
  place?: string;
}

/** The browser has six connections to a server: some stay free for the rest of the page. */
const takeTurn = createQueue(4);
let latestKey = 0;

/** Uploads for as long as the component, or the editor around it, is shown. A file that can't be taken is refused. */
export function useUploads(
  { url, wantedMimeTypes, additionalMetadata, place: named }: UploadTarget,
  onStored: (record: FileRecord, size: { width?: number; height?: number }) => void,
) {
  const kit = useKit();
  const own = useRunningUploads();
  const { list, run } = useContext(RunningUploadsContext) ?? own;
  const unnamed = useId();
  const place = named ?? unnamed;
  const tellOwner = useRef(onStored);
  useLayoutEffect(() => {
    tellOwner.current = onStored;
  });

  const drop = (key: number) => list.set(list.get().filter((one) => one.key !== key));
  const send = (file: File) => run((signal, before) => upload(file, signal, before), place);

  async function upload(file: File, signal: AbortSignal, before?: Promise<unknown>): Promise<boolean> {
    const key = ++latestKey;
    const change = (changes: Partial<Upload>) =>
      list.set(list.get().map((one) => (one.key === key ? { ...one, ...changes } : one)));
    list.set([...list.get(), { key, place, name: file.name, progress: 0 }]);

    const measured = measurePicture(file);
    const onProgress = (progress: number) => change({ progress });
    const options = { url, token: kit.getToken(), additionalMetadata, signal, onProgress };
    let record: FileRecord;
    try {
      const attempt = () => sendFile(file, options);
      record = await takeTurn(() => deliver(attempt, { line: { isUp: kit.isLineUp }, signal }));
    } catch (error) {
      if (signal.aborted) return false;
      if (isAnswer(error)) drop(key);
      else
        change({
          retry() {
            drop(key);
            send(file);
          },
        });
      kit.notify(`${file.name}: ${kit.t('reusable.dropzone.error.serverError')}`, 'error');
      return false;
    }
    const size = await measured;
    // Files stand in the order in which they were chosen, however long each took.
    await before;
    if (signal.aborted) return false;
    change({ progress: 100, id: record._id });
    // The owner has taken this file in before the next one comes, or one of two that arrive together would be lost.
    flushSync(() => tellOwner.current(record, size));
    return true;
  }

  return {
    uploads: useValue(list).filter((one) => one.place === place),
    add(files: Iterable<File>) {
      const refusals: FileNotice[] = [];
      for (const file of files) {
        const text = refusalOf(file, wantedMimeTypes, kit);
        if (text) refusals.push({ text, name: file.name });
        else send(file);
      }
      const { text, delay } = inLines(refusals, REFUSAL_TIME);
      if (text) kit.notify(text, 'error', { time: delay });
    },
    drop,
    /** Forgets the uploads whose files have reached their place. */
    forget: useCallback(
      (ids: string[]) => {
        const left = list.get().filter(({ id }) => !id || !ids.includes(id));
        if (left.length < list.get().length) list.set(left);
      },
      [list],
    ),
  };
}

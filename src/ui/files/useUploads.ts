import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

import type { FileRecord } from '../../protocol/files.ts';
import { useKit } from '../kit.ts';
import { measurePicture } from './measurePicture.ts';
import { createQueue } from './queue.ts';
import { refusalOf } from './refusal.ts';
import { sendFile } from './sendFile.ts';

interface Upload {
  key: number;
  name: string;
  /** In percent. */
  progress: number;
  /** Once the server has it. */
  id?: string;
}

export interface UploadTarget {
  /** Where files are sent: `<server>/api/files/`. */
  url: string;
  /** What the editor can use; the server's rules may allow less. */
  wantedMimeTypes: string[];
  additionalMetadata?: object;
}

/** The browser has six connections to a server: some stay free for the rest of the page. */
const takeTurn = createQueue(4);
let latestKey = 0;

/** Uploads for as long as the component is shown. Files that can't be taken are refused with a message. */
export function useUploads(
  { url, wantedMimeTypes, additionalMetadata }: UploadTarget,
  onStored: (record: FileRecord, size: { width?: number; height?: number }) => void,
) {
  const kit = useKit();
  const [uploads, setUploads] = useState<Upload[]>([]);
  const life = useRef(new AbortController());
  const tellOwner = useRef(onStored);
  useLayoutEffect(() => {
    tellOwner.current = onStored;
  });
  useEffect(() => {
    const own = new AbortController();
    life.current = own;
    return () => own.abort();
  }, []);

  async function upload(file: File) {
    const key = ++latestKey;
    const { signal } = life.current;
    const change = (changes: Partial<Upload>) =>
      setUploads((all) => all.map((one) => (one.key === key ? { ...one, ...changes } : one)));
    setUploads((all) => [...all, { key, name: file.name, progress: 0 }]);

    const measured = measurePicture(file);
    const onProgress = (progress: number) => change({ progress });
    const options = { url, token: kit.getToken(), additionalMetadata, signal, onProgress };
    let record: FileRecord;
    try {
      record = await takeTurn(() => sendFile(file, options));
    } catch {
      if (signal.aborted) return;
      setUploads((all) => all.filter((one) => one.key !== key));
      kit.notify(kit.t('reusable.dropzone.error.serverError'), 'error');
      return;
    }
    const size = await measured;
    if (signal.aborted) return;
    change({ progress: 100, id: record._id });
    // The owner has taken this file in before the next one comes, or one of two that arrive together would be lost.
    flushSync(() => tellOwner.current(record, size));
  }

  return {
    uploads,
    add(files: Iterable<File>) {
      for (const file of files) {
        const refusal = refusalOf(file, wantedMimeTypes, kit);
        if (refusal) kit.notify(refusal, 'error');
        else void upload(file);
      }
    },
    /** Forgets the uploads whose files have reached their place. */
    forget: useCallback((ids: string[]) => {
      setUploads((all) => {
        const left = all.filter(({ id }) => !id || !ids.includes(id));
        return left.length < all.length ? left : all;
      });
    }, []),
  };
}

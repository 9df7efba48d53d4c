import { useEffect, useEffectEvent, useState } from 'react';

import type { MediaFile } from '../../../protocol/files.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import { useKit } from '../../../ui/kit.ts';
import { useTexts } from '../../app/useWidgets.ts';

interface Shown<Newest> {
  files: MediaFile[];
  ask(signal: AbortSignal): Promise<Newest>;
  filesOf(record: Newest): MediaFile[];
  show(record: Newest): void;
}

const idsOf = (files: MediaFile[]) => files.map(({ id }) => id);

/**
 * Some servers delete a file as soon as somebody replaces it. A person who is reading the record then goes on with the
 * newest version, and is told why. The returned function is for the `onErrorCapture` around all that shows the files.
 */
export function useNewestFiles<Newest>({ files, ask, filesOf, show }: Shown<Newest>) {
  const t = useTexts();
  const { notify } = useKit();
  const [isAsking, setAsking] = useState(false);

  const find = useEffectEvent(async (signal: AbortSignal) => {
    const newest = await ask(signal);
    // If the files are the same, the line or the server has failed.
    if (signal.aborted || isSame(idsOf(files), idsOf(filesOf(newest)))) return;
    show(newest);
    notify(t('editing.conflict.overtaken'), 'info');
  });
  useEffect(() => {
    if (!isAsking) return;
    const life = new AbortController();
    find(life.signal)
      .catch(console.error)
      .finally(() => life.signal.aborted || setAsking(false));
    return () => life.abort();
  }, [isAsking]);

  return () => setAsking(true);
}

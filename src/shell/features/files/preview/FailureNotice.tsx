import { useEffect, useState } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { isGone } from '../../../../shared/requests/RequestError.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

interface FailureNoticeProps {
  file: Pick<FileRecord, '_id'>;
  icon: string;
  /** The notice for a file that is still there. */
  text: string;
  retry(): void;
}

/**
 * Stands in place of a picture or a video that did not load. A notice or an old list may lead to a file that was
 * deleted since.
 */
export function FailureNotice({ file: { _id: id }, icon, text, retry }: FailureNoticeProps) {
  const { http } = useShell();
  const t = useTexts();
  const [isLost, setLost] = useState(false);
  useRetry(isLost ? undefined : retry);
  useEffect(() => {
    const life = new AbortController();
    http.call('GET /api/files/info/:id', { id, signal: life.signal }).catch((error: unknown) => {
      if (!life.signal.aborted) setLost(isGone(error));
    });
    return () => life.abort();
  }, [http, id]);
  return <ListNotice icon={icon} text={isLost ? t('dialog.filemanager.preview.error.gone') : text} />;
}

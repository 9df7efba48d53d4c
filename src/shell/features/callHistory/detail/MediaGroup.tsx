import type { ReactNode } from 'react';

import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { MediaGrid } from '../../files/MediaGrid.tsx';
import type { Loaded } from '../historyScreen.ts';

import './callContents.css';

interface MediaGroupProps<File> {
  kind?: 'photos' | 'videos';
  heading: ReactNode;
  /** Says that there are none. */
  empty: string;
  files: Loaded<File>;
  tilesOf(files: File[]): ReactNode[];
  onRetry(): void;
}

/** One kind of what a call has left behind. */
export function MediaGroup<File>({
  kind = 'photos',
  heading,
  empty,
  files,
  tilesOf,
  onRetry,
}: MediaGroupProps<File>) {
  const t = useTexts();
  const tiles = Array.isArray(files) ? tilesOf(files) : undefined;
  return (
    <section>
      {heading}
      {files === 'loading' && <p className="call-note">{t('general.label.loading')}</p>}
      {files === 'failed' && (
        <ListNotice icon="cloud_off" text={t('dialog.callhistory.error.media')} onRetry={onRetry} />
      )}
      {tiles &&
        (tiles.length > 0 ? (
          <MediaGrid kind={kind}>{tiles}</MediaGrid>
        ) : (
          <p className="call-note">{empty}</p>
        ))}
    </section>
  );
}

import { useEffect, useEffectEvent, useRef, useState } from 'react';

import type { MediaFile } from '../../protocol/files.ts';
import { useKit } from '../kit.ts';
import { lazyPart } from '../lazyPart.tsx';
import { LatePart } from '../notices/LateContent.tsx';
import { FileCard, type CardAction } from './FileCard.tsx';
import { FileCarousel } from './FileCarousel.tsx';
import { fileKinds } from './fileKinds.ts';
import { usePageCount } from './usePageCount.ts';
import { ViewerModal } from './ViewerModal.tsx';

const FileOptions = lazyPart(() => import('./FileOptions.tsx'));

/** What an editor changes of a file: whether the step shows it, and which of its pages. */
export interface FileChanges {
  inlineFile?: boolean;
  inlineFilePageRange?: [first: number, last: number];
}

export interface MediaFileListProps {
  files: MediaFile[];
  voiceControlActive?: boolean;
  disablePDFDownload?: boolean;
  onViewerClosed?(): void;
  /** Each of these three brings a button to every card. */
  onRemoveFile?(id: string): void;
  shareFileInConference?(id: string, fileType: string): void;
  onUpdateFile?(id: string, changes: FileChanges): void;
  /** The file that the step shows: its id, or empty. Null where there is no such thing. */
  inlineFile?: string | null;
  /** Its first and last page, or empty. */
  inlineFilePageRange?: number[];
  inlineFileLabel?: string;
}

/** Pictures, videos and documents, each kind in a row of its own; a press opens the viewer on the file. */
export function MediaFileList({
  files,
  voiceControlActive = false,
  disablePDFDownload = false,
  onViewerClosed,
  onRemoveFile,
  shareFileInConference,
  onUpdateFile,
  inlineFile = null,
  inlineFilePageRange = [],
  inlineFileLabel,
}: MediaFileListProps) {
  const { t, isHmt1, updateKeyFocus } = useKit();
  const [opened, setOpened] = useState<MediaFile | null>(null);
  const [optionsOf, setOptionsOf] = useState<MediaFile | null>(null);

  // Told in an effect: by then the viewer has given its phrases back, and the owner can take them again.
  const wasOpen = useRef(false);
  const tellClosed = useEffectEvent(() => onViewerClosed?.());
  useEffect(() => {
    if (wasOpen.current && !opened) tellClosed();
    wasOpen.current = opened !== null;
  }, [opened]);
  useEffect(updateKeyFocus, [updateKeyFocus, files.length, opened]);

  const range = inlineFilePageRange.length === 2 ? inlineFilePageRange : undefined;
  const rangeText =
    range && t('reusable.medialist.pageIntervalStartEnd', { '{0}': range[0], '{1}': range[1] });

  const { pageCount, count } = usePageCount(inlineFile, (id, pages) =>
    onUpdateFile?.(id, { inlineFilePageRange: pages }),
  );
  const openOptions = (file: MediaFile) => {
    setOptionsOf(file);
    if (file.fileType === 'application' && file.id === inlineFile) count({ id: file.id, setsRange: !range });
  };
  const update = ({ id, fileType }: MediaFile, changes: FileChanges) => {
    onUpdateFile?.(id, changes);
    if (fileType === 'application' && changes.inlineFile) count({ id, setsRange: true });
  };

  const actionsOf = (file: MediaFile): CardAction[] => {
    const { id, fileType } = file;
    const actions: (CardAction | false | undefined)[] = [
      onRemoveFile && { icon: 'delete', words: t('general.button.delete'), run: () => onRemoveFile(id) },
      shareFileInConference && {
        icon: 'share',
        words: t('provide.button.shareInformation'),
        run: () => shareFileInConference(id, fileType),
      },
      onUpdateFile &&
        inlineFile !== null && {
          icon: 'tune',
          words: t('reusable.medialist.popup.title'),
          run: () => openOptions(file),
        },
    ];
    return actions.filter((action) => Boolean(action)) as CardAction[];
  };

  const inlineNotesOf = ({ id, fileType }: MediaFile) => {
    if (id !== inlineFile) return [];
    const mark = t('reusable.medialist.inlineFile');
    return fileType === 'application' && rangeText ? [mark, rangeText] : [mark];
  };

  const ofSameKind = files.filter(({ fileType }) => fileType === opened?.fileType);
  return (
    <div className="media-list" style={{ marginTop: 12 }}>
      {fileKinds.map((kind) => {
        const ofKind = files.filter(({ fileType }) => fileType === kind.fileType);
        if (ofKind.length === 0) return null;
        return (
          <FileCarousel
            key={kind.fileType}
            kind={kind}
            files={ofKind}
            voiceControlActive={voiceControlActive}
            listKey={files.map(({ id }) => id).join(' ')}
            onOpen={setOpened}
          >
            {(file, position) => (
              <FileCard
                file={file}
                phrase={`${t(kind.open)} ${position + 1}`}
                showsPhrase={voiceControlActive || isHmt1}
                autoFocus={isHmt1 && position === 0}
                onOpen={() => setOpened(file)}
                actions={actionsOf(file)}
                inlineNotes={inlineNotesOf(file)}
              />
            )}
          </FileCarousel>
        );
      })}
      {opened && ofSameKind.length > 0 && (
        <ViewerModal
          files={ofSameKind}
          index={ofSameKind.findIndex(({ id }) => id === opened.id)}
          close={() => setOpened(null)}
          voiceControlActive={voiceControlActive}
          disablePDFDownload={disablePDFDownload}
        />
      )}
      {optionsOf && onUpdateFile && (
        <LatePart>
          <FileOptions
            file={optionsOf}
            isInline={optionsOf.id === inlineFile}
            label={inlineFileLabel ?? t('reusable.medialist.inlineFile')}
            range={range}
            rangeText={rangeText ?? t('reusable.medialist.pageInterval')}
            pageCount={pageCount}
            onChange={(changes) => update(optionsOf, changes)}
            onClose={() => setOptionsOf(null)}
          />
        </LatePart>
      )}
    </div>
  );
}

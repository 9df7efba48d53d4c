import { useEffect, useState } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';
import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { InfiniteScroll } from '../../../components/InfiniteScroll.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { MediaGrid } from '../MediaGrid.tsx';
import { baseOf } from '../rules.ts';
import { Dropzone } from '../upload/Dropzone.tsx';
import { DocumentRow, FileTile } from './entries.tsx';
import { createFileList } from './fileList.ts';
import { FilterMenu } from './FilterMenu.tsx';
import { classify, displayed, filterFiles, FILTERS, VIEWS, type Filter, type View } from './rules.ts';

const initDisplayAmount = 80;
const ACCEPTED_FILES = ['images', 'videos', 'documents'];

interface Choice {
  filter: Filter;
  search: string;
}

interface StoredFilesProps {
  view: View;
  isDropzoneVisible: boolean;
  showDropzone(isVisible: boolean): void;
}

/** One view of the files on the server, with its filter and its upload area. */
export function StoredFiles({ view, isDropzoneVisible, showDropzone }: StoredFilesProps) {
  const shell = useShell();
  const t = useTexts();
  const [{ files, reload, follow }] = useState(() => createFileList(shell, view));
  const listed = useValue(files);
  const bookmark = useBookmark<Choice>(`FILE_MANAGER ${view}`, { filter: 'all', search: '' });
  const { filter, search } = bookmark.view;
  useEffect(() => follow(), [follow]);

  const name = t(VIEWS[view].name);

  function content() {
    if (listed === 'loading') return <ListNotice text={t('general.label.loading')} />;
    if (listed === 'failed') {
      return <ListNotice icon="cloud_off" text={t('dialog.filemanager.error.notLoaded')} onRetry={reload} />;
    }
    const filtered = filterFiles(listed, filter, shell.auth.getCurrentUser()._id);
    const found = filtered.filter((file) => {
      const { type, description } = classify(file);
      return hasText([file.filename, type, description], search);
    });
    if (found.length === 0) {
      const text =
        listed.length === 0 ? 'dialog.filemanager.text.empty' : 'dialog.filemanager.text.nothingFits';
      return <ListNotice icon={VIEWS[view].icon} text={t(text)} />;
    }
    if (view !== 'documents')
      return <Tiles key={filter} kind={view} files={found} all={listed} {...{ bookmark, reload }} />;
    return (
      <ul ref={bookmark.entries} className="file-manager-documents">
        {found.map((file) => (
          <DocumentRow key={file._id} file={file} reload={reload} />
        ))}
      </ul>
    );
  }

  return (
    <div className="file-manager">
      <div className="file-manager-filter">
        <FilterMenu<Filter>
          filters={FILTERS.map((entry) => [entry.name, t(entry.text, { file_type: name })])}
          value={filter}
          onChange={(next) => bookmark.change({ filter: next, search })}
        />
        {view === 'documents' && (
          <SearchBar
            value={search}
            onChange={(next) => bookmark.change({ filter, search: next })}
            placeholder={t('dialog.filemanager.documents.label.searchFilename')}
          />
        )}
      </div>
      <h3>
        {name} <span>({t(`dialog.filemanager.filter.${filter}`)})</span>
      </h3>
      <IconButton
        className="floating-add"
        icon="content:add"
        label={t('general.label.dropzone.title')}
        onClick={() => showDropzone(true)}
      />
      {content()}
      <Dropzone
        isVisible={isDropzoneVisible}
        acceptedFiles={ACCEPTED_FILES}
        url="/api/files"
        on={{ 'DROPZONE:UPLOAD:SUCCESS': reload, 'DROPZONE:CLOSED': () => showDropzone(false) }}
      />
    </div>
  );
}

interface TilesProps {
  kind: 'photos' | 'videos';
  files: readonly FileRecord[];
  /** All files, also those that the filter hides. */
  all: readonly FileRecord[];
  bookmark: Pick<ReturnType<typeof useBookmark>, 'drawn' | 'entries'>;
  reload(): void;
}

function Tiles({ kind, files, all, bookmark, reload }: TilesProps) {
  const [amount, setAmount] = useState(Math.max(initDisplayAmount, bookmark.drawn));
  return (
    <InfiniteScroll
      hasMore={amount < files.length}
      overlayTime={3000}
      onMore={() => setAmount(amount + initDisplayAmount)}
    >
      <MediaGrid ref={bookmark.entries} kind={kind}>
        {displayed(files, amount).map((file) => (
          <FileTile
            key={file._id}
            file={file}
            original={file.metadata?.baseFile ? baseOf(file, all) : file}
            reload={reload}
          />
        ))}
      </MediaGrid>
    </InfiniteScroll>
  );
}

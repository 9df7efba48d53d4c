import { useEffect, useState } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { InfiniteScroll } from '../../../components/InfiniteScroll.tsx';
import { useAccess } from '../../../components/useAccess.ts';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import { useIsViewerOpen } from '../../../components/useIsViewerOpen.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createDragService } from '../../files/dragService.ts';
import { FilterMenu } from '../../files/manager/FilterMenu.tsx';
import { displayed } from '../../files/manager/rules.ts';
import { Dropzone } from '../../files/upload/Dropzone.tsx';
import { useGivingWay } from '../../files/useGivingWay.ts';
import { ModelCard } from './ModelCard.tsx';
import { createModelList } from './modelList.ts';
import { filterModels, FILTERS, scenesOf, scenesWithoutModel, type Filter } from './rules.ts';
import { SceneGrid } from './SceneGrid.tsx';
import { useWithdrawal } from './useWithdrawal.ts';

import './cadManager.css';

const PAGE_SIZE = 20;
const ACCEPTED_FILES = ['models'];

/** The library: one's own 3D models and those that others shared. */
export default function CadManager({ close, cancel }: DialogProps) {
  const shell = useShell();
  const t = useTexts();
  const dragService = useService(createDragService);
  const hasProducts = useAccess().getFeature('PRODUCTS').isAccessable();
  const [list] = useState(() => createModelList(shell));
  const listing = useValue(list.listing);
  const isCadViewerOpen = useIsViewerOpen();
  const bookmark = useBookmark<{ filter: Filter; search: string }>('CAD_MANAGER', {
    filter: 'all',
    search: '',
  });
  const { filter, search } = bookmark.view;
  const [amount, setAmount] = useState(Math.max(PAGE_SIZE, bookmark.drawn));
  const [unfolded, setUnfolded] = useState<string>();
  const [isDropzoneVisible, setDropzoneVisible] = useState(false);

  useEffect(() => list.follow(), [list]);
  useEffect(() => dragService.block(), [dragService]);
  useCallEnd(close);
  useGivingWay('CAD_MANAGER', () => isDropzoneVisible || close());
  useWithdrawal('CAD_MANAGER', cancel);

  function ask(query: { filter?: Filter; search?: string }) {
    bookmark.change({ filter, search, ...query });
    setAmount(PAGE_SIZE);
    setUnfolded(undefined);
  }

  function content() {
    if (listing === 'loading') return <ListNotice text={t('general.label.loading')} />;
    if (listing === 'failed') {
      return (
        <ListNotice icon="cloud_off" text={t('dialog.cadManager.error.notLoaded')} onRetry={list.reload} />
      );
    }
    const userID = shell.auth.getCurrentUser()._id;
    const found = filterModels(listing, filter, search, userID);
    const left = scenesWithoutModel(listing, filter, search, userID);
    if (found.length + left.length === 0) {
      const text =
        listing.models.length === 0 ? 'dialog.cadManager.text.empty' : 'dialog.cadManager.text.nothingFits';
      return <ListNotice icon="view_in_ar" text={t(text)} />;
    }
    return (
      <InfiniteScroll
        hasMore={amount < found.length}
        overlayTime={3000}
        onMore={() => setAmount(amount + PAGE_SIZE)}
      >
        <ul ref={bookmark.entries} className="cad-manager-models">
          {displayed(found, amount).map((model) => (
            <ModelCard
              key={model._id}
              {...{ model, listing, list, isCadViewerOpen }}
              scenes={scenesOf(model, listing.scenes, search)}
              isUnfolded={unfolded === model._id}
              onUnfold={() => setUnfolded(unfolded === model._id ? undefined : model._id)}
            />
          ))}
        </ul>
        {left.length > 0 && amount >= found.length && (
          <section className="cad-manager-scenes">
            <h3>{t('dialog.cadManager.text.scenesWithoutModel')}</h3>
            <SceneGrid scenes={left} listing={listing} />
          </section>
        )}
      </InfiniteScroll>
    );
  }

  const words = { file_type: t('dialog.cadManager.sidenav.text.models') };
  const filters = FILTERS.filter(({ needsProducts }) => hasProducts || !needsProducts);
  return (
    <>
      <DialogBar className="cad-manager-bar" title={t('feature.title.cad_manager')} onClose={cancel} />
      <div className="cad-manager">
        <SearchBar
          value={search}
          onChange={(text) => ask({ search: text })}
          placeholder={t('dialog.filemanager.documents.label.searchFilename')}
        >
          <FilterMenu<Filter>
            label={t('dialog.cadManager.button.filter')}
            filters={filters.map(({ name, text }) => [name, t(text, words)])}
            value={filter}
            onChange={(name) => ask({ filter: name })}
          />
        </SearchBar>
        <IconButton
          className="floating-add"
          icon="content:add"
          label={t('general.label.dropzone.title')}
          onClick={() => setDropzoneVisible(true)}
        />
        {content()}
        <Dropzone
          isVisible={isDropzoneVisible}
          acceptedFiles={ACCEPTED_FILES}
          maxFiles={5}
          url="/api/cadModels"
          on={{ 'DROPZONE:UPLOAD:SUCCESS': list.reload, 'DROPZONE:CLOSED': () => setDropzoneVisible(false) }}
        />
      </div>
    </>
  );
}

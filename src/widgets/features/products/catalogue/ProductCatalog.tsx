import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { FloatingButtonColumn } from '../../../../ui/bars/FloatingButtonColumn.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../../conference/conferenceSlice.ts';
import { VoiceCommandHelpDialog } from '../../instructions/VoiceCommandHelpDialog.tsx';
import { pageOf } from '../../listing/useNewest.ts';
import { addressOfLevel } from '../categoryPath.ts';
import { ProductDetail } from '../detail/ProductDetail.tsx';
import { CareDialogs } from './CareDialogs.tsx';
import { createCatalog } from './catalog.ts';
import { catalogSlice } from './catalogSlice.ts';
import {
  handOverToRun,
  initialCatalogState,
  LEVEL,
  OPEN,
  takeBackFromRun,
  type Authorization,
  type StateProps,
} from './catalogState.ts';
import { CategoryArea } from './CategoryArea.tsx';
import { CategoryTreeDialog } from './CategoryTreeDialog.tsx';
import { ProductList } from './ProductList.tsx';

import './productCatalog.css';

function OpenProduct({ state, update }: StateProps) {
  const { router } = useWidgets();
  const catalog = useService(createCatalog);
  const { models, filters, products } = useWidgetsState(catalogSlice.of);
  const { call, isRestricted } = useWidgetsState(conferenceSlice.of);
  const newest = products.find(({ _id }) => _id === state.product?._id);
  // The open product is replaced by its newest record, since something that it links may have been deleted.
  useEffect(() => {
    if (newest) update({ product: newest });
  }, [newest, update]);

  const close = () => update({ productOpen: false, product: null, sectionsOpen: [] });
  if (!state.productOpen || !state.product) return null;
  return (
    <DialogWindow className="products-detail" onClose={close}>
      <ProductDetail
        product={state.product}
        models={models}
        filters={filters}
        inConference={Boolean(call.callID) && !isRestricted}
        instructionFeatureEnabled={state.instructionFeatureEnabled}
        cadFeatureEnabled={state.cadFeatureEnabled && !isRestricted}
        shareFileInConference={(fileID, fileType) => catalog.shareFileInConference({ fileID, fileType })}
        startInstruction={(id) => router.go(handOverToRun(id, state, addressOfLevel(filters.at(-1)?._id)))}
        sectionsOpen={state.sectionsOpen}
        onSections={(sectionsOpen) => update({ sectionsOpen })}
        onNewest={(product) => {
          update({ product });
          void catalog.requestCategoriesAndProducts();
        }}
        startModel={(modelID, qualitySetting) => catalog.openCadViewer({ modelID, qualitySetting })}
        onClose={close}
      />
    </DialogWindow>
  );
}

/**
 * The address and the shown level name the same category: whichever has changed leads the other. The function that it
 * returns tries again to load what has failed.
 */
function useLevel(named: string | undefined): () => unknown {
  const { bookmarks, router } = useWidgets();
  const catalog = useService(createCatalog);
  const shown = useWidgetsState((store) => catalogSlice.of(store).filters.at(-1)?._id);
  const followed = useRef<string>(undefined);

  const enter = useCallback(async () => {
    const { path } = router;
    const here = path.get();
    const isThere = await catalog.enter(named);
    // A call that was accepted meanwhile has taken over this frame.
    if (!isThere && path.get() === here) router.go(addressOfLevel());
  }, [catalog, router, named]);
  const isShown = !named || named === shown;
  const begin = useEffectEvent(() => {
    const left: { level?: string } = bookmarks.find(LEVEL)?.view ?? {};
    // The menu leads to the top level, also whoever left another one for a call or a shared file.
    const wanted = named ?? left.level;
    if (wanted !== named) router.go(addressOfLevel(wanted));
    if (!wanted || wanted === shown) void catalog.requestCategoriesAndProducts();
  });
  useEffect(() => begin(), []);
  useEffect(() => {
    bookmarks.keep(LEVEL, { view: { level: named } });
  }, [bookmarks, named]);

  useEffect(() => {
    const isLed = named !== followed.current;
    followed.current = named;
    if (named === shown) return;
    if (!isLed) router.go(addressOfLevel(shown));
    else void enter();
  }, [enter, router, named, shown]);
  return isShown ? catalog.requestCategoriesAndProducts : enter;
}

/** Where people find a machine, by its categories or its name. */
export default function ProductCatalog({
  params,
  query,
  authorization,
}: ScreenProps & { authorization: Authorization }) {
  const t = useTexts();
  const { isHmt1, notify, updateKeyFocus } = useKit();
  const { bookmarks, line, shellBridge } = useWidgets();
  const catalog = useService(createCatalog);
  const features = useWidgetsState((store) => store.features);
  const hasLevel = useWidgetsState((store) => catalogSlice.of(store).loadedFilters !== undefined);
  const [state, setState] = useState(() => ({
    ...initialCatalogState(features, authorization),
    ...bookmarks.find(OPEN)?.view,
    ...takeBackFromRun(query),
  }));
  const update = useCallback<StateProps['update']>(
    (changes) => setState((now) => ({ ...now, ...changes })),
    [],
  );
  const { productOpen, product, sectionsOpen } = state;
  useEffect(() => {
    bookmarks.keep(OPEN, { view: { productOpen, product, sectionsOpen } });
  }, [bookmarks, productOpen, product, sectionsOpen]);
  const [hasFailed, setFailed] = useState(false);
  const page = useRef<HTMLElement>(null);

  useLayoutEffect(() => catalog.resumeSearch(), [catalog]);

  const load = useLevel(params.category);
  useEffect(() => line.onBack(load), [line, load]);
  // Chosen again in the menu: a colleague may have told of something new. Another level is asked for as it is entered.
  useEffect(() => {
    const here = addressOfLevel(params.category);
    return shellBridge.on('route', (next) => {
      if (pageOf(next) === here) void catalog.requestCategoriesAndProducts();
    });
  }, [shellBridge, catalog, params.category]);
  useEffect(
    () =>
      catalog.failures.on('level', () =>
        hasLevel ? notify(t('general.label.error'), 'error') : setFailed(true),
      ),
    [catalog, hasLevel, notify, t],
  );
  useEffect(
    () => catalog.failures.on('gone', () => notify(t('general.label.deletedMeanwhile'), 'error')),
    [catalog, notify, t],
  );
  useEffect(updateKeyFocus, [updateKeyFocus, hasFailed, state.categoriesOpen]);

  function retry() {
    setFailed(false);
    load();
  }

  const parts = { state, update };
  const add = () => update({ decisionPopupOpen: true });
  return (
    <Themed>
      <main ref={page} className="products-catalog">
        <h1 className="visually-hidden">{t('products.catalog.featureTitle')}</h1>
        {isHmt1 && !state.productOpen && <VoiceCommandHelpDialog containerRef={page} />}
        <CategoryArea {...parts} />
        {hasLevel && <ProductList {...parts} />}
        {!hasLevel && !hasFailed && <Loader size="small" />}
        {!hasLevel && hasFailed && (
          <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={retry} />
        )}
        {state.isUserAuthorizedToWrite && (
          <FloatingButtonColumn
            buttons={[
              { icon: 'add', text: t('products.catalog.addContent'), darkenOnHover: true, onClick: add },
            ]}
          />
        )}
      </main>
      <OpenProduct {...parts} />
      {state.categoryTreeOpen && <CategoryTreeDialog {...parts} />}
      {state.isUserAuthorizedToWrite && <CareDialogs {...parts} />}
    </Themed>
  );
}

import { Suspense, useEffect, useRef, useState } from 'react';

import { ListName, useBookmark } from '../../../ui/hooks/useBookmark.ts';
import { usePageFocus } from '../../../ui/hooks/usePageFocus.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { ErrorBoundary } from '../../../ui/notices/ErrorBoundary.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { ScrollWords } from '../../../ui/voice/ScrollWords.tsx';
import { PendingRecords } from '../../components/records/PendingRecords.tsx';
import { Themed } from '../../components/Themed.tsx';
import { useAccess } from '../../components/useAccess.ts';
import type { Features } from '../../core/catalogue/featureService.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { OfflineNotice } from '../../frame/hosts/OfflineNotice.tsx';
import { SidePanel } from '../../frame/navigation/SidePanel.tsx';
import { createDragService } from '../files/dragService.ts';
import { ConsoleBar } from './ConsoleBar.tsx';
import { ConsoleMenu } from './ConsoleMenu.tsx';
import { ViewTitle } from './ViewFrame.tsx';
import { consoleViews, type ConsoleView } from './views.ts';
import { WidgetsView } from './WidgetsView.tsx';

import './admin.css';

/** From this width the menu always stands beside the view. */
const WIDE = 1280;

/** In px, for each time that somebody says so. */
const SCROLL_STEP = 200;

const mayOpen = (features: Features, { feature: id }: ConsoleView) =>
  !id || features.getFeature(id).isAccessable();

const openTo = (features: Features) => consoleViews.filter((view) => mayOpen(features, view));

/** What this person may open, as it is when the console opens: its menu doesn't change under their hands. */
function useEntries(): ConsoleView[] {
  const { feature, logger } = useShell();
  const [entries, setEntries] = useState(() => openTo(feature));
  useEffect(() => {
    // An administrator comes here straight from the sign-in, before the features are known.
    feature.get({ force: true }).then(() => setEntries(openTo(feature)), logger.error);
  }, [feature, logger]);
  return entries;
}

/** The administrators' console: a menu of views, and the one that was chosen. */
export default function Admin() {
  const { auth, bookmarks, panels, platform, router, storage } = useShell();
  const dragService = useService(createDragService);
  const t = useTexts();
  const feature = useAccess();
  const entries = useEntries();
  // Each view has an entry in the history.
  const bookmark = useBookmark('ADMIN page', { view: 'users' });
  const [first] = useState(bookmark.view.view);
  const active = String(useValue(router.current)?.params.view ?? first);
  // Choosing the view that is open loads it anew.
  const [visit, setVisit] = useState(0);
  const isWide = useWindowSize().width >= WIDE;
  const isCovered = useValue(panels.open) !== null;
  const content = useRef<HTMLElement>(null);

  // Every move ends the block, also one to another view.
  useEffect(() => dragService.block());
  usePageFocus(`${active} ${visit}`, 'main');

  // The person has lost the right, and isn't just signing out, which leads away from this page by itself.
  const hasLostRight = auth.isLoggedIn() && !auth.hasAdminPrivileges();
  useEffect(() => {
    if (hasLostRight) feature.open(storage.features.state.default.all);
  }, [feature, hasLostRight, storage]);

  async function choose(id: string) {
    panels.close();
    bookmarks.forget(`ADMIN ${id}`);
    bookmark.change({ view: id });
    if (id !== active) return void router.go('ADMIN', { view: id });
    // The router leads from an embedded editor to the view's first screen, which then loads.
    await router.go('ADMIN', router.current.get()?.params);
    setVisit((visit) => visit + 1);
  }

  function scroll(step: number) {
    // A screen of the widgets app scrolls inside its frame.
    const embedded = content.current?.querySelector('iframe')?.contentWindow;
    (embedded ?? content.current)?.scrollBy(0, step);
  }

  const view = entries.find((entry) => entry.id === active && mayOpen(feature, entry)) ?? entries[0];
  const menu = <ConsoleMenu entries={entries} active={view?.id} onChoose={choose} />;
  return (
    <Themed>
      <div className="shell" inert={isCovered}>
        <OfflineNotice fixed />
        <ConsoleBar hasMenuButton={!isWide} />
        {platform.hmt1 && (
          <ScrollWords
            up={t('instructions.run.step.annyang.files.pdfviewer.scrollUp')}
            down={t('instructions.run.step.annyang.files.pdfviewer.scrollDown')}
            onUp={() => scroll(-SCROLL_STEP)}
            onDown={() => scroll(SCROLL_STEP)}
          />
        )}
        <div className="console">
          {isWide && menu}
          <main ref={content} id="shell-child-ui-view">
            {view && (
              <ViewTitle value={t(view.title)}>
                <ListName value={`ADMIN ${view.id}`}>
                  <View key={`${view.id} ${visit}`} view={view} />
                </ListName>
              </ViewTitle>
            )}
          </main>
        </div>
      </div>
      {!isWide && (
        <SidePanel panel="navigation" label={t('views.shell.label.menu')}>
          {menu}
        </SidePanel>
      )}
    </Themed>
  );
}

function View({ view: { shows: Content } }: { view: ConsoleView }) {
  const { logger } = useShell();
  const [attempt, setAttempt] = useState(0);
  const failed = <PendingRecords records="failed" retry={() => setAttempt(attempt + 1)} />;
  return (
    <ErrorBoundary key={attempt} errorPage={failed} onError={logger.error}>
      <Suspense fallback={<Loader size="big" />}>
        {typeof Content === 'string' ? <WidgetsView route={Content} /> : <Content />}
      </Suspense>
    </ErrorBoundary>
  );
}

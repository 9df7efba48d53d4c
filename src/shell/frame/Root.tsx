import { createElement, useEffect, useState } from 'react';

import { writeDate } from '../../shared/dates.ts';
import { linkTo } from '../../shared/links/links.ts';
import { fillPlaces } from '../../shared/texts/texts.ts';
import { usePageFocus } from '../../ui/hooks/usePageFocus.ts';
import { useValue } from '../../ui/hooks/useValue.ts';
import { KitContext, type Kit } from '../../ui/kit.ts';
import { lazyPart } from '../../ui/lazyPart.tsx';
import { ErrorBoundary } from '../../ui/notices/ErrorBoundary.tsx';
import { Loader } from '../../ui/notices/Loader.tsx';
import { Apart, Place } from '../components/Place.tsx';
import { usePageTitle } from '../components/usePageTitle.ts';
import { saveAndTell } from '../core/files/saveAndTell.ts';
import type { Shell as Services } from '../core/shell.ts';
import { ShellContext, useShell } from '../core/useShell.ts';
import { followBackButton } from './backButton.ts';
import { DialogHost } from './hosts/DialogHost.tsx';
import { LoaderHost } from './hosts/LoaderHost.tsx';
import { ToastHost } from './hosts/ToastHost.tsx';
import { Shell } from './Shell.tsx';
import ErrorPage, { ErrorCard } from './status/ErrorPage.tsx';

import '../../ui/icons/iconButton.css';
import './styles.css';

const ContextMenu = lazyPart(() => import('../components/ContextMenu.tsx'));
const GlassesKeys = lazyPart(() => import('./GlassesKeys.tsx'));

const keyFocusFollowsPage = () => {};

/** Everything the shell shows: the page, and what stands above every page. */
export function Root({ shell }: { shell: Services }) {
  const { auth, fileService, platform, storage, texts, toast } = shell;
  useValue(texts.table);

  // When new texts have come, a new record makes the controls draw again.
  const kit: Kit = {
    t: (key, places) => fillPlaces(texts.t(key), places),
    language: texts.language.get(),
    // The shell's lists write dates in this way in every language.
    dayFormat: 'DD.MM.YYYY',
    dateToString: (date) => writeDate(date, texts.language.get()),
    isMobile: platform.iOS || platform.android,
    isVuzix: platform.vuzix,
    isHmt1: platform.hmt1,
    isDesktopBrowser: !platform.iOS && !platform.android && !platform.vuzix && !platform.desktopApp,
    isPhoneApp: platform.isPhoneApp,
    server: storage.data.credentials.hostname,
    getToken: auth.getToken,
    uploadRules: useValue(fileService.fileConfig),
    notify: (text, kind, { edge, time } = {}) =>
      toast.show({
        text,
        type: kind === 'warning' ? 'warn' : kind === 'default' ? undefined : kind,
        position: edge && { vertical: edge, horizontal: 'center' },
        delay: time,
      }),
    bookmarks: shell.bookmarks,
    isLineUp: shell.line.isUp,
    openLink: (address) => shell.linkService.open(linkTo(address)),
    saveFile: (content, name) => void saveAndTell(content, name, shell),
    updateKeyFocus: keyFocusFollowsPage,
  };

  return (
    <ShellContext value={shell}>
      <KitContext value={kit}>
        <Page />
        <Place name="abovePages" />
        {platform.desktopApp && (
          <Apart>
            <ContextMenu />
          </Apart>
        )}
        {platform.vuzix && !platform.hmt1 && (
          <Apart>
            <GlassesKeys />
          </Apart>
        )}
        <DialogHost />
        <LoaderHost />
        <ToastHost />
      </KitContext>
    </ShellContext>
  );
}

function Page() {
  const shell = useShell();
  const { app, logger, pages, router } = shell;
  const current = useValue(router.current);
  const { ownsBack, isFrameless = false } = (current && pages.routeOf(current.name)) ?? {};
  useEffect(() => {
    const life = new AbortController();
    if (!ownsBack) followBackButton(shell, life.signal);
    return () => life.abort();
  }, [shell, ownsBack]);
  const title = usePageTitle();
  useEffect(() => app.namePage(title), [app, title]);
  const content = current && pages.loaded(current.name);
  usePageFocus(content ? current.name : undefined, 'main');
  const [wasFrameless, setWasFrameless] = useState(false);
  if (isFrameless && !wasFrameless) setWasFrameless(true);
  if (!content) {
    return (
      <Shell isBack={wasFrameless}>
        <Loader size="big" />
      </Shell>
    );
  }
  const page = (
    <ErrorBoundary
      key={current.name}
      onError={logger.error}
      errorPage={isFrameless ? <ErrorPage /> : <ErrorCard />}
    >
      {createElement(content)}
    </ErrorBoundary>
  );
  return isFrameless ? page : <Shell isBack={wasFrameless}>{page}</Shell>;
}

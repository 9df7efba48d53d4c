import { useEffect, useMemo } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';

import { linkTo } from '../../../shared/links/links.ts';
import { localeOf } from '../../../shared/texts/texts.ts';
import { usePageFocus } from '../../../ui/hooks/usePageFocus.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { KitContext, plainKit, type Kit } from '../../../ui/kit.ts';
import { ThemedSnackbarProvider } from '../../../ui/notices/ThemedSnackbarProvider.tsx';
import { findRoute, type Route } from '../addresses/routes.ts';
import { saveFile } from '../saveFile.ts';
import type { WidgetsState } from '../store/store.ts';
import { DarkContext, useTexts, useWidgets, useWidgetsState, WidgetsContext } from '../useWidgets.ts';
import { openLink } from '../utilities.ts';
import type { Widgets } from '../widgets.ts';
import { Screen } from './Screen.tsx';
import { StartUp } from './StartUp.tsx';

/** Whether the user, the language, the server and the features are known. Before that nothing can be shown. */
const isOpen = ({ user, settings, features }: WidgetsState) =>
  user.me.isLoggedIn !== null &&
  Boolean(settings.language) &&
  Boolean(settings.host) &&
  Object.keys(features.enabled).length > 0;

function App({ routes }: { routes: Route[] }) {
  return useWidgetsState(isOpen) ? <OpenApp routes={routes} /> : <StartUp />;
}

function OpenApp({ routes }: { routes: Route[] }) {
  const widgets = useWidgets();
  const { router, translationService, platformService, vuzixFocusNavigator, widgetsStore } = widgets;
  const isLoggedIn = useWidgetsState(({ user }) => user.me.isLoggedIn === true);
  const role = useWidgetsState(({ user }) => user.me.user?.role);
  const features = useWidgetsState(({ features }) => features);
  const language = useWidgetsState(({ settings }) => settings.language);
  const theme = useWidgetsState(({ settings }) => settings.theme);
  const t = useTexts();
  const path = useValue(router.path);

  const found = useMemo(
    () => findRoute(routes, path, { isLoggedIn, features, role }),
    [routes, path, isLoggedIn, features, role],
  );
  usePageFocus(found.page === 'screen' ? found.route.path : found.page, '.react-root');
  const isDark = theme === 'dark' || (found.page === 'screen' && found.route.alwaysDark === true);
  const server = useWidgetsState(({ settings }) => settings.host ?? '');
  const uploadRules = useWidgetsState(({ settings }) => settings.fileConfig);
  const kit = useMemo<Kit>(
    () => ({
      ...plainKit,
      t,
      language: language ?? 'en',
      dateToString: translationService.dateToString,
      isMobile: platformService.isMobile(),
      isVuzix: platformService.isVuzix(),
      isHmt1: platformService.isHmt1(),
      isDesktopBrowser: platformService.device === '',
      isPhoneApp: platformService.hasPhoneHost(),
      server,
      getToken: () => widgetsStore.getState().settings.token,
      uploadRules,
      bookmarks: widgets.bookmarks,
      isLineUp: widgets.line.isUp,
      openLink: (address) => openLink(platformService, linkTo(address)),
      saveFile: (content, name) => saveFile(widgets, content, name),
      updateKeyFocus: vuzixFocusNavigator.update,
    }),
    [
      t,
      language,
      widgets,
      translationService,
      platformService,
      server,
      uploadRules,
      vuzixFocusNavigator,
      widgetsStore,
    ],
  );

  useEffect(() => {
    document.documentElement.lang = localeOf(language ?? 'en');
    document.body.classList.toggle('dark-mode', isDark);
  }, [language, isDark]);

  return (
    <KitContext value={kit}>
      <DarkContext value={isDark}>
        <ThemedSnackbarProvider maxSnack={3}>
          <Screen found={found} />
        </ThemedSnackbarProvider>
      </DarkContext>
    </KitContext>
  );
}

export function draw(widgets: Widgets, routes: Route[], element: Element): void {
  createRoot(element).render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <App routes={routes} />
      </Provider>
    </WidgetsContext>,
  );
}

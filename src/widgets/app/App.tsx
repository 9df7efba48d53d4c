import CssBaseline from '@mui/material/CssBaseline';
import { StyledEngineProvider, ThemeProvider } from '@mui/material/styles';
import { enqueueSnackbar } from 'notistack';
import { useEffect, useMemo } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';

import { localeOf } from '../../shared/texts.ts';
import type { ThemeRecord } from '../../shared/theme.ts';
import { buildTheme } from '../../ui/buildTheme.ts';
import { KitContext, type Kit } from '../../ui/kit.ts';
import { ThemedSnackbarProvider } from '../../ui/ThemedSnackbarProvider.tsx';
import { useValue } from '../../ui/useValue.ts';
import { findRoute, routes } from './routes.ts';
import { Screen } from './Screen.tsx';
import { StartUp } from './StartUp.tsx';
import type { WidgetsState } from './store.ts';
import { useTexts, useWidgets, useWidgetsState, WidgetsContext, type Widgets } from './useWidgets.ts';

/** The theme records that the shell puts on the frame's window before the hand-over. */
interface ThemedWindow extends Window {
  customReactLightTheme?: ThemeRecord;
  customReactDarkTheme?: ThemeRecord;
}

/** Who it is for, in which language, on which server, with which features: before that nothing can be shown. */
const isOpen = ({ user, settings, features }: WidgetsState) =>
  user.me.isLoggedIn !== null &&
  Boolean(settings.language) &&
  Boolean(settings.host) &&
  Object.keys(features.enabled).length > 0;

export function App() {
  return useWidgetsState(isOpen) ? <OpenApp /> : <StartUp />;
}

function OpenApp() {
  const { router, translationService, platformService, vuzixFocusNavigator, widgetsStore } = useWidgets();
  const isLoggedIn = useWidgetsState(({ user }) => user.me.isLoggedIn === true);
  const features = useWidgetsState(({ features }) => features);
  const language = useWidgetsState(({ settings }) => settings.language);
  const chosenTheme = useWidgetsState(({ settings }) => settings.theme);
  const texts = useTexts();
  const path = useValue(router.path);

  const found = useMemo(
    () => findRoute(routes, path, { isLoggedIn, features }),
    [path, isLoggedIn, features],
  );
  const isDark = chosenTheme === 'dark' || (found.page === 'screen' && found.route.dark === true);
  // The control kit's own texts change with the language.
  const kitTexts = translationService.getControlKitLocale();
  const theme = useMemo(() => {
    const { customReactDarkTheme, customReactLightTheme } = window as ThemedWindow;
    return buildTheme(isDark ? customReactDarkTheme : customReactLightTheme, kitTexts);
  }, [isDark, kitTexts]);
  const server = useWidgetsState(({ settings }) => settings.host ?? '');
  const uploadRules = useWidgetsState(({ settings }) => settings.fileConfig);
  const kit = useMemo<Kit>(
    () => ({
      t: texts,
      language: language ?? 'en',
      isMobile: platformService.isMobile(),
      isVuzix: platformService.isVuzix(),
      isHmt1: platformService.isHmt1(),
      server,
      getToken: () => widgetsStore.getState().settings.token,
      uploadRules,
      notify: (text, variant) => enqueueSnackbar(text, { variant }),
      updateKeyFocus: vuzixFocusNavigator.update,
    }),
    [texts, language, platformService, server, uploadRules, vuzixFocusNavigator, widgetsStore],
  );

  useEffect(() => {
    document.documentElement.lang = localeOf(language ?? 'en');
    document.body.classList.toggle('dark-mode', isDark);
  }, [language, isDark]);

  return (
    // First in the head, the control kit's styles give way to the app's own and to the installation's.
    <StyledEngineProvider injectFirst>
      <ThemeProvider theme={theme}>
        <CssBaseline />
        <KitContext value={kit}>
          <ThemedSnackbarProvider maxSnack={3}>
            <Screen found={found} />
          </ThemedSnackbarProvider>
        </KitContext>
      </ThemeProvider>
    </StyledEngineProvider>
  );
}

export function draw(widgets: Widgets, element: Element): void {
  createRoot(element).render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <App />
      </Provider>
    </WidgetsContext>,
  );
}

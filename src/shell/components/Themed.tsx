import ThemeProvider from '@mui/system/ThemeProvider';
import { useSyncExternalStore, type ReactNode } from 'react';

import { state } from '../../shared/state.ts';
import { darkTheme, lightTheme } from '../../shared/theme.ts';
import { useValue } from '../../ui/hooks/useValue.ts';
import { loadKitLocale, type KitLocale } from '../../ui/loadKitLocale.ts';
import { buildTheme } from '../../ui/theme/buildTheme.ts';
import type { Shell } from '../core/shell.ts';
import { useShell } from '../core/useShell.ts';

const build = (locale: KitLocale) => ({
  light: buildTheme(lightTheme, locale),
  dark: buildTheme(darkTheme, locale),
});

const english = build({});

/** The themes with the control kit's own texts in the current language. */
function createThemes({ logger, texts }: Pick<Shell, 'logger' | 'texts'>) {
  const themes = state(english);
  async function follow() {
    const language = texts.language.get();
    const locale = await loadKitLocale(language);
    if (language === texts.language.get()) themes.set(language === 'en' ? english : build(locale));
  }
  const tryToFollow = () => void follow().catch(logger.error);
  texts.language.watch(tryToFollow);
  tryToFollow();
  return themes;
}

/** Has to stand around everything in the shell that draws with the control kit. */
export function Themed({ children }: { children: ReactNode }) {
  const { app, router, service, storage } = useShell();
  const chosen = useSyncExternalStore(
    (tell) => app.onEvent('theme-changed', tell),
    () => storage.data.theme,
  );
  const isInCall = useValue(router.current)?.name === 'conference';
  return (
    <ThemeProvider theme={useValue(service(createThemes))[isInCall ? 'dark' : chosen]}>
      {children}
    </ThemeProvider>
  );
}

import ThemeProvider from '@mui/system/ThemeProvider';
import { useSyncExternalStore, type ReactNode } from 'react';

import { darkTheme, lightTheme } from '../../shared/theme.ts';
import { buildTheme } from '../../ui/buildTheme.ts';
import { useShell } from '../core/useShell.ts';

const themes = { light: buildTheme(lightTheme), dark: buildTheme(darkTheme) };

/** Around everything in the shell that draws with the control kit. */
export function Themed({ children }: { children: ReactNode }) {
  const { app, storage } = useShell();
  const name = useSyncExternalStore(
    (tell) => app.onEvent('theme-changed', tell),
    () => storage.data.theme,
  );
  return <ThemeProvider theme={themes[name]}>{children}</ThemeProvider>;
}

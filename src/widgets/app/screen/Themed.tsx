import { StyledEngineProvider } from '@mui/material/styles';
import ThemeProvider from '@mui/system/ThemeProvider';
import { useContext, useMemo, type ReactNode } from 'react';

import type { ThemeRecord } from '../../../shared/theme.ts';
import { buildTheme } from '../../../ui/theme/buildTheme.ts';
import { DarkContext, useTexts, useWidgets } from '../useWidgets.ts';

/** The theme records that the shell puts on the frame's window before the hand-over. */
interface ThemedWindow extends Window {
  customReactLightTheme?: ThemeRecord;
  customReactDarkTheme?: ThemeRecord;
}

/**
 * Has to stand around everything in the widgets app that draws with the control kit, whose code comes with the first
 * such screen.
 */
export function Themed({ children }: { children: ReactNode }) {
  const { translationService } = useWidgets();
  const isDark = useContext(DarkContext);
  // The control kit's own texts change with the language.
  useTexts();
  const kitTexts = translationService.getControlKitLocale();
  const theme = useMemo(() => {
    const { customReactDarkTheme, customReactLightTheme } = window as ThemedWindow;
    return buildTheme(isDark ? customReactDarkTheme : customReactLightTheme, kitTexts);
  }, [isDark, kitTexts]);

  return (
    // First in the head, the control kit's styles give way to the app's own and to the installation's.
    <StyledEngineProvider injectFirst>
      <ThemeProvider theme={theme}>{children}</ThemeProvider>
    </StyledEngineProvider>
  );
}

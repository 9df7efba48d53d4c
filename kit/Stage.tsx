import CssBaseline from '@mui/material/CssBaseline';
import { StyledEngineProvider, ThemeProvider } from '@mui/material/styles';
import { lazy, Suspense, useEffect } from 'react';

import type { FileConfig } from '../src/protocol/files.ts';
import { darkTheme, lightTheme } from '../src/shared/theme.ts';
import { takeAllDigits } from '../src/ui/inputs/takeAllDigits.ts';
import { createKeyFocus } from '../src/ui/keyFocus.ts';
import { KitContext, plainKit, useKit, type Kit } from '../src/ui/kit.ts';
import { ThemedSnackbarProvider } from '../src/ui/notices/ThemedSnackbarProvider.tsx';
import { buildTheme } from '../src/ui/theme/buildTheme.ts';
import { createTranslationService } from '../src/widgets/app/translations.ts';
import { samples } from './samples.ts';

import '../src/widgets/app/screen/styles.css';
import './stage.css';

takeAllDigits(document);

const pieces = samples.map(({ name, load }) => ({ name, Sample: lazy(load) }));

async function signIn(): Promise<string> {
  const answer = await fetch('/auth/local', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email: 'expert@example.com', password: 'demo' }),
  });
  const { token } = await answer.json();
  document.cookie = `token=${token}; path=/; SameSite=Lax`;
  return token;
}

async function getUploadRules(token: string): Promise<FileConfig> {
  const answer = await fetch('/api/files/config', { headers: { Authorization: `Bearer ${token}` } });
  return answer.json();
}

/** Screens tell the glasses' keys that they have been drawn. */
function KeyFocusUpdate() {
  const { updateKeyFocus } = useKit();
  useEffect(updateKeyFocus, [updateKeyFocus]);
  return null;
}

/** The wanted pieces as a screen of the widgets app shows them to a signed-in expert. */
export async function openStage(wanted: URLSearchParams) {
  const token = await signIn();
  const isDark = wanted.get('theme') === 'dark';
  // `hmt1` stands for voice glasses, which count as `vuzix`, too.
  const isHmt1 = wanted.has('hmt1');
  const isVuzix = wanted.has('vuzix') || isHmt1;
  const translations = createTranslationService();
  await translations.dynamicallyImportTranslations('en');
  const keyFocus = createKeyFocus({ isActive: () => isVuzix && !isHmt1 });
  const kit: Kit = {
    ...plainKit,
    t: translations.get(),
    language: 'en',
    dateToString: translations.dateToString,
    isMobile: wanted.has('phone') || isVuzix,
    isVuzix,
    isHmt1,
    isDesktopBrowser: !['phone', 'vuzix', 'hmt1'].some((device) => wanted.has(device)),
    server: location.origin,
    getToken: () => token,
    uploadRules: await getUploadRules(token),
    openLink: (address) => window.open(address, '_blank', 'noopener,noreferrer'),
    updateKeyFocus: keyFocus.update,
  };
  const piece = wanted.get('piece');
  document.title = piece ?? '';
  document.body.classList.toggle('dark-mode', isDark);

  return (
    <StyledEngineProvider injectFirst>
      <ThemeProvider theme={buildTheme(isDark ? darkTheme : lightTheme)}>
        <CssBaseline />
        <KitContext value={kit}>
          <ThemedSnackbarProvider maxSnack={3}>
            <main className="stage">
              {pieces
                .filter(({ name }) => piece === 'all' || piece === name)
                .map(({ name, Sample }) => (
                  <section key={name} id={name}>
                    <h1>{name}</h1>
                    <Suspense>
                      <Sample />
                      <KeyFocusUpdate />
                    </Suspense>
                  </section>
                ))}
            </main>
          </ThemedSnackbarProvider>
        </KitContext>
      </ThemeProvider>
    </StyledEngineProvider>
  );
}

/**
 * Shows every piece of the control kit with sample data. A piece is shown by a file in `samples/` whose default export
 * draws it. `?theme=dark` and `?piece=Name` choose what is seen.
 */
import CssBaseline from '@mui/material/CssBaseline';
import { ThemeProvider } from '@mui/material/styles';
import { enqueueSnackbar } from 'notistack';
import { lazy, Suspense, type ComponentType } from 'react';
import { createRoot } from 'react-dom/client';

import type { FileConfig } from '../src/protocol/files.ts';
import { darkTheme, lightTheme } from '../src/shared/theme.ts';
import { buildTheme } from '../src/ui/buildTheme.ts';
import { KitContext, type Kit } from '../src/ui/kit.ts';
import { ThemedSnackbarProvider } from '../src/ui/ThemedSnackbarProvider.tsx';
import texts from '../src/widgets/texts/en.json';

// The whole icon font: the product's own is cut to what it uses when it is built.
import 'material-icons/iconfont/filled.css';
import '../src/widgets/app/styles.css';

const pieces = Object.entries(import.meta.glob<{ default: ComponentType }>('./samples/*.tsx')).map(
  ([path, load]) => ({ name: path.replace(/^.*\/|\.tsx$/g, ''), Sample: lazy(load) }),
);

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

const wanted = new URLSearchParams(location.search);
const isDark = wanted.get('theme') === 'dark';
const token = await signIn();
const kit: Kit = {
  t: (key, placeholders = {}) =>
    Object.entries(placeholders).reduce(
      (text, [placeholder, value]) => text.split(placeholder).join(String(value)),
      (texts as Record<string, string>)[key] ?? '',
    ),
  language: 'en',
  isMobile: false,
  isVuzix: false,
  isHmt1: wanted.has('hmt1'),
  server: location.origin,
  getToken: () => token,
  uploadRules: await getUploadRules(token),
  notify: (text, variant) => enqueueSnackbar(text, { variant }),
  updateKeyFocus: () => {},
};

document.body.classList.toggle('dark-mode', isDark);
createRoot(document.querySelector('#kit')!).render(
  <ThemeProvider theme={buildTheme(isDark ? darkTheme : lightTheme)}>
    <CssBaseline />
    <KitContext value={kit}>
      <ThemedSnackbarProvider maxSnack={3}>
        <main style={{ maxWidth: 1200, margin: '0 auto', padding: 16 }}>
          {pieces
            .filter(({ name }) => !wanted.has('piece') || wanted.get('piece') === name)
            .map(({ name, Sample }) => (
              <section key={name} id={name} style={{ marginBottom: 48 }}>
                <h2>{name}</h2>
                <Suspense>
                  <Sample />
                </Suspense>
              </section>
            ))}
        </main>
      </ThemedSnackbarProvider>
    </KitContext>
  </ThemeProvider>,
);

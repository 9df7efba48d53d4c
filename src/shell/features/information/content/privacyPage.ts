import { ON_WHITE } from '../../../../shared/texts/ownColours.ts';

import theme from '../../../../ui/theme/theme.css?inline';
import styles from './content.css?inline';

/** The text's page may load no font, and the system's has no medium weight. */
const headings = '.content-text .stored-html :is(h1, h2, h3) { font-weight: 700 }';
/** A wide table scrolls, and leaves the words beside it as narrow as the phone. */
const width = '.content-text > body { box-sizing: border-box; width: 100% }';

// The privacy pages stand alone, for stores and mails to link to: they show the server's text as the dialog does.
const frame = document.querySelector<HTMLIFrameElement>('#iframe')!;

frame.addEventListener('load', () => {
  // Null when the text comes from another origin: it keeps its own look then.
  const text = frame.contentDocument;
  if (!text) return;
  text.head.append(
    Object.assign(text.createElement('style'), { textContent: theme + styles + headings + width }),
  );
  text.documentElement.classList.add('content-text');
  const isDark = matchMedia('(prefers-color-scheme: dark)').matches;
  const isOnWhite = text.querySelector(ON_WHITE) !== null;
  text.documentElement.classList.toggle('dark-mode', isDark && !isOnWhite);
  text.body.classList.add('stored-html');
});
const server = import.meta.env.VITE_SERVER_ADDRESS ?? '';
frame.src = `${server}/api/contentmanagement/title/privacy/html?language=${document.documentElement.lang}`;

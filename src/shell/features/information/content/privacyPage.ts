import theme from '../../../../ui/theme.css?inline';
import styles from './content.css?inline';

// The privacy pages stand alone, for stores and mails to link to: they show the server's text as the dialog does.
const frame = document.querySelector<HTMLIFrameElement>('#iframe')!;

frame.addEventListener('load', () => {
  // Null when the text comes from another origin: it keeps its own look then.
  const text = frame.contentDocument;
  if (!text) return;
  text.head.append(Object.assign(text.createElement('style'), { textContent: theme + styles }));
  text.documentElement.classList.add('content-text');
  text.documentElement.classList.toggle('dark-mode', matchMedia('(prefers-color-scheme: dark)').matches);
  text.body.classList.add('stored-html');
});
frame.src = `${import.meta.env.VITE_SERVER_ADDRESS ?? ''}/api/contentmanagement/title/privacy/html`;

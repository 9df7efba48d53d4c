import { readSettings } from '../storage/storedSettings.ts';
import { firstNeeds, type FirstFiles } from './firstNeeds.ts';

declare const FIRST_FILES: FirstFiles;

function hintFor(href: string) {
  const kind = href.endsWith('.js')
    ? { rel: 'modulepreload' }
    : { rel: 'preload', as: href.endsWith('.css') ? 'style' : 'fetch' };
  return Object.assign(document.createElement('link'), kind, { href, crossOrigin: '' });
}

// The build writes this file into the page itself: it runs while the first scripts are still under way.
const visit = { languages: navigator.languages, stored: readSettings(localStorage) };
document.head.append(...firstNeeds(FIRST_FILES, visit).map(hintFor));

import { useEffect, useRef } from 'react';

import { useKit } from '../kit.ts';
import { followLink } from './followLink.ts';
import { setGround } from './lightGround.ts';
import { useCleaned } from './useCleaned.ts';

import './storedHtml.css';

const loadCleaner = async () => (await import('./sanitizeStoredHtml.ts')).sanitizeStoredHtml;

/** The only way HTML that somebody stored comes on screen: scripts, forms and foreign styles are taken out first. */
export function StoredHtml({ html, className = '' }: { html: string; className?: string }) {
  const { server, openLink, updateKeyFocus } = useKit();
  const box = useRef<HTMLDivElement>(null);

  useCleaned(html, loadCleaner, (text) => {
    box.current?.replaceChildren(text ?? '');
    if (box.current) setGround(box.current);
    updateKeyFocus();
  });

  useEffect(() => {
    const life = new AbortController();
    const text = box.current!;
    // In the capture phase this comes before the listeners for the links of a whole dialog or page.
    text.addEventListener('click', (click) => followLink(click, text, { server, openLink }), {
      capture: true,
      signal: life.signal,
    });
    return () => life.abort();
  }, [server, openLink]);

  return <div ref={box} className={`stored-html ${className}`} dir="auto" />;
}

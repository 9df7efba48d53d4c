import { useEffect, useState } from 'react';

import './storedHtml.css';

const clean = async (html: string) => {
  const { sanitizeStoredHtml } = await import('./sanitizeStoredHtml.ts');
  return sanitizeStoredHtml(html);
};

/** The only way HTML that somebody stored comes on screen: scripts, forms and foreign styles are taken out first. */
export function StoredHtml({ html, className = '' }: { html: string; className?: string }) {
  const [shown, setShown] = useState('');

  useEffect(() => {
    let current = true;
    clean(html).then(
      (safe) => current && setShown(safe),
      // The cleaner didn't arrive: nothing shows rather than something unsafe.
      () => current && setShown(''),
    );
    return () => {
      current = false;
    };
  }, [html]);

  return <div className={`stored-html ${className}`} dangerouslySetInnerHTML={{ __html: shown }} />;
}

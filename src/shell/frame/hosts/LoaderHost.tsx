import { useValue } from '../../../ui/hooks/useValue.ts';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './loaderHost.css';

/** Covers the page while the client waits for something that must not be disturbed. */
export function LoaderHost() {
  const { loader } = useShell();
  const t = useTexts();
  const shown = useValue(loader.current);
  if (!shown) return null;
  return (
    <output className="page-loader">
      <Loader size="big" />
      {shown.text ? (
        <span>{t(shown.text)}</span>
      ) : (
        <span className="visually-hidden">{t('general.label.loading')}</span>
      )}
    </output>
  );
}

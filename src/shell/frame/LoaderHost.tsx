import { Loader } from '../../ui/Loader.tsx';
import { useValue } from '../../ui/useValue.ts';
import type { Texts } from '../core/services.ts';
import type { LoaderModel } from './loader.ts';

import './loaderHost.css';

/** Covers the page while the client waits for something that must not be disturbed. */
export function LoaderHost({ loader, texts }: { loader: LoaderModel; texts: Pick<Texts, 't'> }) {
  const shown = useValue(loader.current);
  if (!shown) return null;
  return (
    <output className="page-loader">
      <Loader size="big" />
      {shown.text ? (
        <span>{texts.t(shown.text)}</span>
      ) : (
        <span className="visually-hidden">{texts.t('general.label.loading')}</span>
      )}
    </output>
  );
}

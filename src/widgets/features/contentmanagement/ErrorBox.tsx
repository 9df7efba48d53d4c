import type { ReactNode } from 'react';

import { GenericButton } from '../../../ui/bars/GenericButton.tsx';
import { useTexts } from '../../app/useWidgets.ts';

import './contentManagement.css';

/** Stands where a load has failed. `children` is a further way out. */
export function ErrorBox({
  text,
  onRetry,
  children,
}: {
  text: string;
  onRetry(): void;
  children?: ReactNode;
}) {
  const t = useTexts();
  return (
    <div className="error-box">
      <p role="alert">{text}</p>
      <div className="contentmanagement-buttons">
        {children}
        <GenericButton
          className="retry-button"
          icon="replay"
          text={t('contentmanagement.error.button.retry')}
          onClick={onRetry}
        />
      </div>
    </div>
  );
}

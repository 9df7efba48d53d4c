import type { ReactNode } from 'react';

import { statusOf } from '../../../shared/requests/RequestError.ts';
import { GenericButton } from '../../../ui/bars/GenericButton.tsx';
import { useRetry } from '../../../ui/notices/useRetry.ts';
import { useTexts } from '../../app/useWidgets.ts';

import './contentManagement.css';

interface ErrorBoxProps {
  error: unknown;
  text: string;
  onRetry(): void;
  children?: ReactNode;
}

/** Stands where a load has failed. `children` is a further way out. */
export function ErrorBox({ error, text, onRetry, children }: ErrorBoxProps) {
  const t = useTexts();
  useRetry(onRetry);
  return (
    <div className="error-box">
      <p role="alert">{statusOf(error) === 403 ? t('general.status.not-authorized.text') : text}</p>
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

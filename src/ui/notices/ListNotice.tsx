import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { Loader } from './Loader.tsx';
import { useRetry } from './useRetry.ts';

import './listNotice.css';

interface ListNoticeProps {
  /** Without one the list is still on its way. */
  icon?: string;
  text: string;
  /** Tries what has failed again. */
  onRetry?(): void;
}

/** Stands in place of a list that has nothing to show, and says why, and what to do next. */
export function ListNotice({ icon, text, onRetry }: ListNoticeProps) {
  const { t } = useKit();
  useRetry(onRetry);
  return (
    <output className="list-notice">
      {icon ? <Icon name={icon} size={48} /> : <Loader size="small" />}
      <span>{text}</span>
      {onRetry && (
        <button type="button" className="bar-button" onClick={onRetry} vuzix-focus="true">
          {t('general.button.tryAgain')}
        </button>
      )}
    </output>
  );
}

import type { ReactNode } from 'react';

import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

import './otherServer.css';

interface OtherServerProps {
  host: string;
  onAgree(): void;
  /** Further buttons, for other ways to go on. */
  children?: ReactNode;
}

/**
 * Stands in the place of something that a member has shared from a server of their choice, and asks before it is
 * loaded: that server would learn who looks at it.
 */
export function OtherServer({ host, onAgree, children }: OtherServerProps) {
  const t = useTexts();
  return (
    <div className="other-server">
      <ListNotice icon="public" text={t('dialog.otherServer.text', { host })} />
      <button type="button" className="button is-primary" onClick={onAgree} vuzix-focus="true">
        {t('general.button.yes')}
      </button>
      {children}
    </div>
  );
}

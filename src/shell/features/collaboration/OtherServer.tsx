import type { ReactNode } from 'react';

import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

import './otherServer.css';

interface OtherServerProps {
  host: string;
  onAgree(): void;
  /** Another way on. */
  children?: ReactNode;
}

/** In the place of what a member has shared from a server of their choice, which would learn who looks at it. */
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

import type { ReactNode } from 'react';

import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { ServerText } from './useServerText.ts';

import './content.css';

interface TextAreaProps {
  id: string;
  content: ServerText;
  children: ReactNode;
}

/** Where a text of the server stands, once it is there. */
export function TextArea({ id, content: { phase, text, retry }, children }: TextAreaProps) {
  const t = useTexts();
  const notice =
    phase === 'failed' ? (
      <ListNotice icon="cloud_off" text={t('general.label.systemNotReachable')} onRetry={retry} />
    ) : (
      <ListNotice icon="notes" text={t('dialog.content.text.empty')} />
    );
  return (
    <div id={id} className="content-text" aria-busy={phase === 'loading'}>
      {phase === 'loading' && <Loader size="big" />}
      {phase !== 'loading' && (text ? children : notice)}
    </div>
  );
}

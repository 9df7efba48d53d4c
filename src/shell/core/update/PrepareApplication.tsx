import { useEffect } from 'react';

import { Loader } from '../../../ui/notices/Loader.tsx';
import type { DialogProps } from '../overlays/dialogs.ts';
import { useTexts } from '../texts/useTexts.ts';

import './update.css';

/** Stands while newer pages are on their way; `isOver` ends it. */
export default function PrepareApplication({ locals, close }: DialogProps<{ isOver: Promise<void> }>) {
  const { isOver } = locals;
  const t = useTexts();
  useEffect(() => void isOver.then(close), [isOver, close]);
  return (
    <output className="update-progress">
      <h2>{t('views.dialog.prepareApplication.preparing')}</h2>
      <Loader size="big" />
      <p>{t('views.dialog.prepareApplication.isBeingPrepared')}</p>
      <p>{t('views.dialog.prepareApplication.mayTakeAWhile')}</p>
    </output>
  );
}

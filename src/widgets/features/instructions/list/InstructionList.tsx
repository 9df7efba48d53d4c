import { useCallback, useRef, useState } from 'react';

import { FloatingButtonColumn } from '../../../../ui/bars/FloatingButtonColumn.tsx';
import { AgreeDisagreeDialog, InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { useSettling } from '../../../../ui/hooks/useSettling.ts';
import { useKit } from '../../../../ui/kit.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { useCardActions } from '../../listing/useCardActions.ts';
import { useNewest } from '../../listing/useNewest.ts';
import { VoiceCommandHelpDialog } from '../VoiceCommandHelpDialog.tsx';
import { DeletionWords } from './DeletionWords.tsx';
import { ImportDialog } from './ImportDialog.tsx';
import type { OnCardAction } from './InstructionCard.tsx';
import { InstructionListContent } from './InstructionListContent.tsx';
import { createList } from './list.ts';
import type { Summary } from './listRules.ts';
import { exportMessage, lockMessage } from './messages.ts';
import { ReferenceDialog } from './ReferenceDialog.tsx';
import { viewSlice } from './viewSlice.ts';

import '../../listing/cardPage.css';
import './instructionList.css';

/** The instructions that a user has written or was given: to start, and for experts to look after. */
export default function InstructionList() {
  const t = useTexts();
  const { isMobile, isVuzix: isOnGlasses, isHmt1 } = useKit();
  const { router, widgetsStore } = useWidgets();
  const list = useService(createList);
  const isExpert = useWidgetsState(({ user }) => user.me.user?.role === 'expert');
  const container = useRef<HTMLElement>(null);
  const [popup, setPopup] = useState<
    { action: 'import' } | { action: 'delete' | 'reference'; instruction: Summary }
  >();
  const { busyIds, visit, waitFor, tell, message } = useCardActions();
  const closePopup = () => setPopup(undefined);
  const { isSettling, onKeyDownCapture } = useSettling('list');

  useNewest(list.requestInstructions);

  const onAction = useCallback<OnCardAction>(
    async (action, instruction) => {
      const { id, title } = instruction;
      if (action === 'start') {
        router.go(`/instructions/run/${encodeURIComponent(id)}`);
      } else if (action === 'export') {
        const outcome = await waitFor(id, list.requestExportInstruction(id, title));
        if ('error' in outcome) tell(exportMessage(t, outcome.error));
      } else if (action === 'edit') {
        // The editor's slice holds one instruction.
        if (viewSlice.of(widgetsStore.getState()).requestingEditInstruction) return;
        const signal = visit.current;
        const outcome = await waitFor(id, list.requestEditInstruction(id, signal));
        if ('error' in outcome) tell(lockMessage(t, 'editFail', outcome.error));
        // A person who has gone to another page in the meantime stays there.
        else if (!signal?.aborted) router.go(`/instructions/edit/${encodeURIComponent(id)}`);
      } else {
        if (action === 'reference') void list.requestProducts(id);
        setPopup({ action, instruction });
      }
    },
    [list, router, widgetsStore, visit, waitFor, tell, t],
  );

  async function onConfirmDelete({ id }: Summary) {
    closePopup();
    const outcome = await waitFor(id, list.requestDeleteInstruction(id));
    if ('error' in outcome) tell(lockMessage(t, 'deleteFail', outcome.error));
  }

  const text = t('products.catalog.addContent');
  const add = {
    icon: 'add',
    text,
    description: t('instructions.main.button.create'),
    onClick: () => router.go('/instructions/create'),
  };
  const upload = {
    icon: 'upload_file',
    text,
    description: t('instructions.main.popup.import.title'),
    onClick: () => setPopup({ action: 'import' }),
  };
  const deleteText = t('instructions.main.popup.delete.button.confirm');

  return (
    <Themed>
      <main
        ref={container}
        className={`card-page ${isSettling ? 'is-settling' : ''}`}
        onKeyDownCapture={onKeyDownCapture}
      >
        <h1 className={isOnGlasses ? 'visually-hidden' : undefined}>{t('instructions.main.instructions')}</h1>
        {isHmt1 && <VoiceCommandHelpDialog containerRef={container} />}
        {isExpert && !isOnGlasses && <FloatingButtonColumn buttons={isMobile ? [add] : [upload, add]} />}
        <InstructionListContent busyIds={busyIds} onAction={onAction} />
      </main>
      {popup?.action === 'delete' && (
        <AgreeDisagreeDialog
          open
          isFinal
          title={`${deleteText}: ${popup.instruction.title}`}
          content={<DeletionWords instructionID={popup.instruction.id} />}
          agreeText={deleteText}
          disagreeText={t('general.button.cancel')}
          onAgree={() => void onConfirmDelete(popup.instruction)}
          onDisagree={closePopup}
        />
      )}
      {popup?.action === 'reference' && (
        <ReferenceDialog instructionID={popup.instruction.id} onClose={closePopup} />
      )}
      {popup?.action === 'import' && <ImportDialog onClose={closePopup} onEnd={tell} />}
      {message && <InfoDialog {...message} />}
    </Themed>
  );
}

import { useState } from 'react';

import type { Instruction } from '../../../../protocol/instructions.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { publishedTexts } from '../../listing/publishedTexts.ts';
import type { Message } from '../../listing/useCardActions.ts';
import { DropzoneButton } from './DropzoneButton.tsx';
import { createList } from './list.ts';
import { importMessage } from './messages.ts';

const ARCHIVES = ['application/zip', 'application/x-zip-compressed'];

interface ImportDialogProps {
  onClose(): void;
  /** An import has ended, well or badly. The dialog stays for the next. */
  onEnd(message: Message): void;
}

export function ImportDialog({ onClose, onEnd }: ImportDialogProps) {
  const t = useTexts();
  const { server } = useKit();
  const { getTranslation } = useWidgets().translationService;
  const list = useService(createList);
  const [isImporting, setImporting] = useState(false);
  const title = t('instructions.main.popup.import.title');

  async function follow(upload: Promise<Instruction>) {
    setImporting(true);
    const outcome = await list.requestImportInstruction(upload);
    setImporting(false);
    if (!('response' in outcome)) {
      onEnd(importMessage(t));
      return false;
    }
    const { title, locales } = outcome.response;
    onEnd(importMessage(t, getTranslation(publishedTexts(title, locales))));
    return true;
  }

  return (
    <DialogWindow onClose={isImporting ? undefined : onClose}>
      <DialogFrame
        title={title}
        className="instruction-import"
        actions={
          <DialogButton disabled={isImporting} onClick={onClose}>
            {t('general.button.cancel')}
          </DialogButton>
        }
      >
        <p>{t('instructions.main.popup.import.content')}</p>
        <DropzoneButton
          icon="upload_file"
          label={title}
          url={`${server}/api/instructions/import/zip`}
          wantedMimeTypes={ARCHIVES}
          onStart={follow}
        />
      </DialogFrame>
    </DialogWindow>
  );
}

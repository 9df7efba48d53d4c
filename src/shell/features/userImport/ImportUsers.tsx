import { useEffect, useRef, useState } from 'react';

import { dataOf } from '../../../shared/requests/RequestError.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DropArea } from '../../../ui/files/DropArea.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ACCEPTED_TYPES, normalise, refusalOf, type ImportAnswer } from './answer.ts';
import { ImportResults } from './ImportResults.tsx';

import './userImport.css';

interface Outcome {
  results: ImportAnswer;
  returnedWithErrors: boolean;
}

interface Locals {
  /** The outcome of an import that went on after its dialog was closed. */
  known?: Outcome;
  /** The server has done what it could. */
  onEnd?(): void;
}

/** Uploads a file of users, and then tells of each how it fared, also those who have closed it meanwhile. */
export default function ImportUsers({ locals, close }: DialogProps<Locals>) {
  const { auth, dialogs, http, logger } = useShell();
  const t = useTexts();
  const [mail, setMail] = useState({ registrationMail: true, includeQRCode: false });
  const [file, setFile] = useState<File>();
  const [inProgress, setInProgress] = useState(false);
  const [outcome, setOutcome] = useState(locals.known);
  const isDropzoneVisible = !inProgress && !outcome;

  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);

  const take = (files: File[]) => {
    const refusal = refusalOf(files);
    if (refusal) setOutcome({ results: normalise(refusal), returnedWithErrors: true });
    else setFile(files[0]);
  };

  const importFile = async () => {
    if (!file) return;
    setInProgress(true);
    const body = new FormData();
    body.append('registrationMail', String(mail.registrationMail));
    body.append('includeQRCode', String(mail.includeQRCode));
    body.append('file', file);
    const { _id: author } = auth.getCurrentUser();
    const known = await http.call('POST /api/users/import', { body, onProgress() {} }).then(
      (answer) => ({ results: normalise(answer), returnedWithErrors: false }),
      (error: unknown) => {
        logger.error(error);
        const reason = dataOf(error) || 'NO_ANSWER';
        return { results: normalise(reason), returnedWithErrors: true };
      },
    );
    setInProgress(false);
    setOutcome(known);
    if (isOpen.current || auth.getCurrentUser()._id !== author) return;
    locals.onEnd?.();
    dialogs.show(ImportUsers, { known }, { multiple: true }).catch(() => {});
  };

  return (
    <DialogFrame
      title={t('dialog.importUsers.title')}
      onClose={() => close()}
      actions={
        <DialogButton
          variant="contained"
          disabled={inProgress || (isDropzoneVisible && !file)}
          onClick={() => (isDropzoneVisible ? void importFile() : close())}
        >
          {t(isDropzoneVisible ? 'general.button.save' : 'general.button.close')}
        </DialogButton>
      }
    >
      {isDropzoneVisible && (
        <div className="import-file">
          <DropArea mimeTypes={[...ACCEPTED_TYPES, '.csv', '.tsv']} onFiles={take}>
            <Icon name={file ? 'description' : 'file:cloud_upload'} size={48} />
            {file ? file.name : t('dialog.importUsers.dropzone')}
          </DropArea>
          <Toggle
            label={t('admin.user.toggle.sendRegistrationMail')}
            value={mail.registrationMail}
            onChange={(registrationMail) => setMail({ ...mail, registrationMail })}
          />
          <Toggle
            label={t('admin.user.toggle.includeQRCode')}
            value={mail.includeQRCode}
            onChange={(includeQRCode) => setMail({ ...mail, includeQRCode })}
          />
        </div>
      )}
      {inProgress && <Loader size="small" />}
      {outcome && <ImportResults {...outcome} />}
    </DialogFrame>
  );
}

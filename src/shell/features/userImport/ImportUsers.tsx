import { useEffect, useState } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DropArea } from '../../../ui/files/DropArea.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { HttpError } from '../../core/server/http.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ACCEPTED_TYPES, normalise, refusalOf, type ImportAnswer } from './answer.ts';
import { ImportResults } from './ImportResults.tsx';

import './userImport.css';

interface Outcome {
  results: ImportAnswer;
  returnedWithErrors: boolean;
}

/** Uploads a file of users, and then tells of each how it fared. */
export default function ImportUsers({ close }: DialogProps) {
  const { http, logger } = useShell();
  const t = useTexts();
  const [mail, setMail] = useState({ registrationMail: true, includeQRCode: false });
  const [file, setFile] = useState<File>();
  /** Why the file that was chosen last isn't sent; another one can be chosen. */
  const [refusal, setRefusal] = useState<string>();
  const [inProgress, setInProgress] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>();
  const isDropzoneVisible = !inProgress && !outcome;

  // The server goes on with what it has begun; only the answer isn't waited for.
  const [life] = useState(() => new AbortController());
  useEffect(() => () => life.abort(), [life]);

  const fail = (reason: unknown) => setOutcome({ results: normalise(reason), returnedWithErrors: true });

  const take = (files: File[]) => {
    const word = refusalOf(files);
    setRefusal(word);
    setFile(word ? undefined : files[0]);
  };

  const importFile = async () => {
    if (!file) return;
    const body = new FormData();
    body.append('registrationMail', String(mail.registrationMail));
    body.append('includeQRCode', String(mail.includeQRCode));
    body.append('file', file);
    setInProgress(true);
    try {
      const answer = await http.call('POST /api/users/import', {
        body,
        signal: life.signal,
        onProgress() {},
      });
      setOutcome({ results: normalise(answer), returnedWithErrors: false });
    } catch (error) {
      if (life.signal.aborted) return;
      logger.error(error);
      fail((error instanceof HttpError && error.data) || 'NO_ANSWER');
    } finally {
      setInProgress(false);
    }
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
          {refusal && (
            <p className="import-failed" role="alert">
              <Icon name="alert:error" />
              {t(`dialog.userImport.error.${refusal}`)}
            </p>
          )}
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

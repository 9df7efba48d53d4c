/*
 * Asks for a server address and points the version control at the configuration file there. The
 * phase steers the whole dialog: it goes from `asking` to `changing` while the request runs, then
 * to `changed`, or back to `asking` after a failure.
 */
import { useId, useState, type FormEvent } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { readServerAddress } from '../../core/server/serverAddress.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import '../../core/update/update.css';

/** Takes the app's pages from another place. */
export default function ConfigChange({ close }: DialogProps) {
  const { logger, toast, versionControl } = useShell();
  const t = useTexts();
  // The save button stands among the dialog's actions, outside the form. Its `form` attribute
  // names this id, so a press on it still submits the form and ends up in `save`.
  const formId = useId();
  const [address, setAddress] = useState('');
  // `changing` disables the field and the save button, so the same form can't be sent twice.
  // `changed` replaces the field with the success text and takes both buttons away.
  const [phase, setPhase] = useState<'asking' | 'changing' | 'changed'>('asking');

  async function save(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load a new page, losing the dialog.
    event.preventDefault();
    const path = readServerAddress(address);
    // An address that can't be read ends here, before the phase changes, so the field stays open
    // for another try.
    if (!path) return void toast.show({ text: 'dialog.change.config.required', type: 'error' });
    setPhase('changing');
    try {
      await versionControl.changeCodePushConfig({ 'config-file': `${path}/chcp.json` });
      logger.dev('Configuration set - trying to update.');
      setPhase('changed');
    } catch (error) {
      logger.error(new Date(), error);
      toast.show({ text: 'dialog.change.config.error', type: 'error' });
      // The address is kept in its own state, so the person can correct it and save again without
      // typing it anew.
      setPhase('asking');
    }
  }

  return (
    <DialogFrame
      title={t('dialog.change.config.title')}
      onClose={close}
      actions={
        phase !== 'changed' && (
          <>
            <DialogButton variant="outlined" onClick={() => close()}>
              {t('general.button.cancel')}
            </DialogButton>
            <DialogButton variant="contained" type="submit" form={formId} disabled={phase === 'changing'}>
              {t('general.button.save')}
            </DialogButton>
          </>
        )
      }
    >
      <form id={formId} className="update-configuration" noValidate onSubmit={(event) => void save(event)}>
        {phase === 'changed' ? (
          <output>{t('dialog.change.config.success')}</output>
        ) : (
          <StyledTextField
            type="url"
            autoFocus
            fullWidth
            label={t('dialog.change.config.label')}
            placeholder="https://"
            disabled={phase === 'changing'}
            value={address}
            onChange={(event) => setAddress(event.target.value)}
          />
        )}
        {phase === 'changing' && <Loader size="medium" />}
      </form>
    </DialogFrame>
  );
}

import { useState, type FormEvent, type KeyboardEvent } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { changeServer, wantedServer } from './changeServer.ts';
import { useRestartQuestion } from './useRestartQuestion.ts';

/** The server that the client talks to; another one needs a restart. */
export function ServerAddress() {
  const { app, auth, logger, storage, toast } = useShell();
  const t = useTexts();
  const mayRestart = useRestartQuestion();
  const { hostname } = storage.data.credentials;
  const [entry, setEntry] = useState(hostname);
  // Undefined until somebody has edited the address for the first time.
  const [isEditing, setEditing] = useState<boolean>();

  const stop = () => {
    setEditing(false);
    setEntry(hostname);
  };

  async function confirm(event: FormEvent) {
    event.preventDefault();
    const address = wantedServer(entry, storage);
    if (!address) return stop();
    if (address === 'invalid') {
      logger.error(`"${entry}" is no address of a server.`);
      return void toast.show({ text: 'dialog.infocenter.error.invalidUrl', type: 'error' });
    }
    if (!(await mayRestart())) return stop();
    changeServer(address, { auth, storage });
    app.reload();
  }

  const leaveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isEditing) return;
    // The dialog stays.
    event.stopPropagation();
    stop();
  };

  return (
    <form
      className="server-address"
      role="presentation"
      noValidate
      onSubmit={(event) => void confirm(event)}
      onKeyDown={leaveByKey}
    >
      <StyledTextField
        key={String(isEditing)}
        type="url"
        fullWidth
        autoFocus={isEditing}
        label={t('dialog.infocenter.heading.hostname')}
        placeholder={storage.getDefaults().credentials.hostname}
        slotProps={{ htmlInput: { readOnly: !isEditing } }}
        value={entry}
        onChange={(event) => setEntry(event.target.value)}
      />
      {isEditing ? (
        <>
          <IconButton type="submit" icon="navigation:check" label={t('general.button.save')} />
          <IconButton icon="navigation:close" label={t('general.button.cancel')} onClick={stop} />
        </>
      ) : (
        <IconButton
          icon="image:edit"
          label={t('general.button.edit')}
          // The focus comes here when the person stops editing.
          autoFocus={isEditing === false}
          onClick={() => setEditing(true)}
        />
      )}
    </form>
  );
}

import { useRef, useState, type FormEvent } from 'react';

import { isAnswer } from '../../../../shared/requests/RequestError.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { findMe, useDraft } from '../../../components/records/useDraft.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { LanguageField } from '../language/LanguageField.tsx';
import { NewPassword } from './NewPassword.tsx';
import { checkProfile, draftOf, judgeFailure, type Faults, type ProfileDraft } from './profileRules.ts';
import { saveProfile } from './saveProfile.ts';

interface PersonalDataProps {
  isEditing: boolean;
  onEdit(isEditing: boolean): void;
  onClose(): void;
}

/** The first field that needs another look, once it is marked. */
const focusFault = (form: HTMLFormElement) =>
  void requestAnimationFrame(() => form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());

/** Name, e-mail, language and password: first to read, then to change. Each time it begins with what is stored. */
export function PersonalData({ isEditing, onEdit, onClose }: PersonalDataProps) {
  const shell = useShell();
  const t = useTexts();
  const user = useValue(shell.auth.user);
  const stored = draftOf(user);
  const { draft, setDraft, storeAll, hold, isSaving } = useDraft(stored, {
    find: isEditing ? findMe(shell, draftOf) : undefined,
    isSure: true,
  });
  const [refusal, setRefusal] = useState<Faults>({});
  // Password fields that have only just appeared aren't wrong yet.
  const [isPasswordNew, setPasswordNew] = useState(false);
  const lostPassword = useRef<string>(undefined);

  const shown = isEditing ? draft : stored;
  const checked = isPasswordNew ? { ...draft, password: undefined } : draft;
  const faults: Faults = isEditing ? { ...refusal, ...checkProfile(checked) } : {};

  const change = (changes: Partial<ProfileDraft>) => {
    setDraft({ ...draft, ...changes });
    setRefusal({});
    setPasswordNew(!draft.password);
  };
  const save = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const form = event.currentTarget;
    const isWhole = (written: ProfileDraft) => {
      if (Object.keys(checkProfile(written)).length === 0) return true;
      focusFault(form);
      return false;
    };
    setPasswordNew(false);
    if (isSaving || !isWhole(draft)) return;
    setRefusal({});
    await hold(async () => {
      let isSaved = false;
      const send = async (written: ProfileDraft, life: AbortSignal) => {
        const outcome = await saveProfile(shell, written, lostPassword.current, life);
        isSaved = outcome === 'saved';
        if (outcome === 'signed out') onClose();
      };
      try {
        const isAll = await storeAll(send, isWhole);
        // Without a line, a save can be cancelled. Its end must not close the form that is open by then.
        if (isAll && isSaved && form.isConnected) onEdit(false);
      } catch (error) {
        if (!isAnswer(error)) lostPassword.current = draft.password?.new;
        setRefusal(judgeFailure(error));
      }
    });
  };

  const textOf = (key?: string) => (key ? t(key) : '');
  const mayChange = isEditing && !user.federated;
  return (
    <form className="profile-form" noValidate onSubmit={(event) => void save(event)}>
      <DialogContent className="profile-fields">
        <p>
          {t(`views.profile.text.${user.federated ? 'federatedPersonalSettings' : 'editPersonalSettings'}`)}
        </p>
        <StyledTextField
          key={String(mayChange)}
          autoFocus={mayChange}
          label={t('views.profile.label.name')}
          name="name"
          autoComplete="name"
          required
          slotProps={{ htmlInput: { readOnly: !mayChange } }}
          value={shown.name}
          onChange={(event) => change({ name: event.target.value })}
          error={faults.name !== undefined}
          helperText={textOf(faults.name)}
        />
        <StyledTextField
          label={t('views.profile.label.email')}
          name="email"
          slotProps={{ htmlInput: { readOnly: true } }}
          value={user.email ?? ''}
          error={faults.email !== undefined}
          helperText={textOf(faults.email)}
        />
        <LanguageField
          value={shown.language}
          onChange={(language) => change({ language })}
          readOnly={!isEditing}
          fault={textOf(faults.language)}
        />
        {mayChange && (
          <NewPassword value={draft.password} onChange={(password) => change({ password })} faults={faults} />
        )}
        <p role="alert" className="profile-fault">
          {textOf(faults.form)}
          {faults.status && ` (${faults.status})`}
        </p>
      </DialogContent>
      <DialogActions>
        {isEditing ? (
          <SaveActions isSaving={isSaving} onCancel={() => onEdit(false)} />
        ) : (
          <DialogButton variant="contained" autoFocus onClick={() => onEdit(true)}>
            {t('general.button.edit')}
          </DialogButton>
        )}
      </DialogActions>
    </form>
  );
}

import { useId, useState, type FormEvent } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { AbsenceFields } from './AbsenceFields.tsx';
import { PresenceFields } from './PresenceFields.tsx';
import { Section } from './Section.tsx';
import {
  defaultAbsence,
  defaultPresence,
  draftOf,
  faultOf,
  recordOf,
  type SettingsDraft,
} from './settingsDraft.ts';
import { useSave } from './useSave.ts';

import './availabilitySettings.css';

/** Working days and hours, absence, and who takes the calls meanwhile. */
export default function AvailabilitySettings({ close }: DialogProps) {
  const { auth } = useShell();
  const t = useTexts();
  const formId = useId();
  const [stored] = useState(() => auth.getCurrentUser().availability);
  const [draft, setDraft] = useState(() => draftOf(stored));
  const [isChecked, setChecked] = useState(false);
  const { isSaving, save } = useSave(close);

  const change = (changes: Partial<SettingsDraft>) => setDraft((before) => ({ ...before, ...changes }));

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    setChecked(true);
    const fault = faultOf(draft);
    if (!fault) return void save(recordOf(draft, stored));
    event.currentTarget.querySelector<HTMLElement>(`.absence-${fault} [tabindex="0"]`)?.focus();
  };

  return (
    <DialogFrame
      isForm
      title={t('views.profile.availability.availabilitySettings')}
      onClose={close}
      actions={
        <DialogButton variant="contained" type="submit" form={formId} aria-busy={isSaving}>
          {t('general.button.save')}
        </DialogButton>
      }
    >
      <form id={formId} className="availability-settings" noValidate onSubmit={submit}>
        <Section name="presence" onReset={() => change(defaultPresence())}>
          <PresenceFields draft={draft} onChange={change} />
        </Section>
        <Section name="absence" onReset={() => change(defaultAbsence())}>
          <AbsenceFields draft={draft} onChange={change} fault={isChecked ? faultOf(draft) : undefined} />
        </Section>
      </form>
    </DialogFrame>
  );
}

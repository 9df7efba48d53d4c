import { useId, useState, type FormEvent } from 'react';
import { flushSync } from 'react-dom';

import type { UserRecord } from '../../../protocol/user.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { joinGroups } from '../../components/records/joinGroups.ts';
import { findMe, useDraft } from '../../components/records/useDraft.ts';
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

const formOf = ({ availability: stored }: Partial<UserRecord>) => ({ ...draftOf(stored), stored });

/** Working days and hours, absence, and who takes the calls meanwhile. */
export default function AvailabilitySettings({ close }: DialogProps) {
  const shell = useShell();
  const t = useTexts();
  const formId = useId();
  const form = useDraft(formOf(shell.auth.getCurrentUser()), {
    find: findMe(shell, formOf),
    join: joinGroups(['from', 'isPermanent', 'until']),
    isSure: true,
    isOwn: true,
  });
  const { draft, setDraft, hold, isSaving } = form;
  const [isChecked, setChecked] = useState(false);
  const save = useSave(form, close);

  const change = (changes: Partial<SettingsDraft>) => setDraft((before) => ({ ...before, ...changes }));

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // A folded section that holds the fault opens first.
    flushSync(() => setChecked(true));
    const fault = faultOf(draft);
    if (!fault)
      return void hold(() =>
        save(
          (written) => recordOf(written, written.stored),
          (written) => !faultOf(written),
        ),
      );
    const field = `.absence-${fault} [tabindex="0"], [name="${fault}"]`;
    event.currentTarget.querySelector<HTMLElement>(field)?.focus();
  };

  const fault = isChecked ? faultOf(draft) : undefined;
  const isOfWork = fault === 'startOfWork' || fault === 'endOfWork';
  return (
    <DialogFrame
      title={t('views.profile.availability.availabilitySettings')}
      onClose={close}
      actions={
        <DialogButton variant="contained" type="submit" form={formId} aria-busy={isSaving}>
          {t('general.button.save')}
        </DialogButton>
      }
    >
      <form id={formId} className="availability-settings" onSubmit={submit}>
        <Section name="presence" hasFault={isOfWork} onReset={() => change(defaultPresence())}>
          <PresenceFields draft={draft} onChange={change} fault={fault} />
        </Section>
        <Section
          name="absence"
          hasFault={fault !== undefined && !isOfWork}
          onReset={() => change(defaultAbsence())}
        >
          <AbsenceFields draft={draft} onChange={change} fault={fault} />
        </Section>
      </form>
    </DialogFrame>
  );
}

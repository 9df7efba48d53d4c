import type { FormEvent, MouseEvent } from 'react';

import { writeDotted } from '../../../../shared/dates.ts';
import { longestText } from '../../../../shared/rules/callNotes.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { placeholderTitleOf, teamsOf, type CallEntry, type Team } from '../callEntry.ts';
import type { Editing } from './editing.ts';
import { invalidFields, isOwnCall, setTeamsInSelectedCall, type TextField } from './editRules.ts';

const TEXT = 'dialog.callhistory.tab.information.text';

interface EditFormProps {
  editedEntry: CallEntry;
  stored: CallEntry;
  editing: Editing;
  teams: Team[];
  /** The latest end that can be chosen. */
  nowDate: Date;
}

export function EditForm({ editedEntry: call, stored, editing, teams, nowDate }: EditFormProps) {
  const me = useShell().auth.getCurrentUser();
  const t = useTexts();
  const isBusy = useValue(editing.isBusy);
  const { edit } = editing;
  const invalid = invalidFields(call, stored, nowDate);
  const isValid = invalid.length === 0;
  const hasValidEnd = !invalid.includes('endDate');
  const marked = teamsOf(call, teams);

  function submit(event: FormEvent) {
    event.preventDefault();
    if (isValid) void editing.saveEdit();
  }

  function removeTag({ currentTarget }: MouseEvent, tag: string) {
    // The tag would take the focus with it, out of the form.
    currentTarget.closest('fieldset')?.focus();
    edit({ tags: call.tags?.filter((other) => other !== tag) });
  }

  const textField = (field: TextField, label: string) => ({
    label,
    value: call[field] ?? '',
    error: invalid.includes(field),
    helperText: `${call[field]?.length ?? 0} / ${longestText(field, stored[field])}`,
    slotProps: { htmlInput: { maxLength: longestText(field, stored[field]), readOnly: isBusy } },
    onChange: ({ target }: { target: { value: string } }) => edit({ [field]: target.value }),
  });
  const readOnly = { className: 'is-read-only', slotProps: { htmlInput: { readOnly: true } } };

  return (
    <form className="call-form" noValidate onSubmit={submit}>
      <StyledTextField
        {...textField('title', t('dialog.callhistory.text.title'))}
        placeholder={placeholderTitleOf(call, t)}
        autoFocus
      />
      <StyledTextField {...textField('short_description', t('dialog.callhistory.text.shortDescription'))} />
      <StyledTextField
        {...readOnly}
        label={t(`${TEXT}.startDate`)}
        placeholder={t('dialog.callhistory.placeholder.time')}
        value={call.startDate ? writeDotted(call.startDate) : ''}
      />
      <DateField
        withTime
        label={t(`${TEXT}.endDate`)}
        minutesStep={1}
        min={call.startDate ?? undefined}
        max={nowDate}
        value={call.endDate}
        disabled={isBusy}
        error={!hasValidEnd}
        helperText={hasValidEnd ? undefined : t('dialog.callhistory.error.endDate')}
        onChange={(endDate) => edit({ endDate })}
      />
      <StyledTextField {...readOnly} label={t(`${TEXT}.duration`)} value={call.duration} />
      <StyledTextField {...textField('location', t(`${TEXT}.location`))} />
      <StyledTextField {...textField('long_description', t(`${TEXT}.description`))} multiline rows={5} />
      <fieldset tabIndex={-1} disabled={isBusy}>
        <legend>{t(`${TEXT}.tags`)}:</legend>
        <div className="call-tags">
          {call.tags?.length === 0 && <p>{t(`${TEXT}.noTags`)}</p>}
          {[...new Set(call.tags)].map((tag) => (
            <button
              key={tag}
              type="button"
              className="call-tag"
              aria-label={t('dialog.callhistory.button.removeTag', { tag })}
              onClick={(event) => removeTag(event, tag)}
              vuzix-focus="true"
            >
              <span>
                {tag}
                <Icon name="close" size={18} />
              </span>
            </button>
          ))}
        </div>
      </fieldset>
      {isOwnCall(call, me) && (
        <fieldset disabled={isBusy}>
          <legend>{t('dialog.callhistory.text.sharedCallWithEditMode')}:</legend>
          {teams
            .toSorted((a, b) => String(a.name).localeCompare(b.name))
            .map((team) => (
              <label key={team._id}>
                <Checkbox
                  label={team.name}
                  checked={marked.includes(team)}
                  onChange={() => edit(setTeamsInSelectedCall(call, teams, team))}
                />
                {team.name}
              </label>
            ))}
        </fieldset>
      )}
      <div className="call-form-actions">
        <DialogButton onClick={editing.cancelEdit}>{t('general.button.cancel')}</DialogButton>
        <DialogButton type="submit" variant="contained" disabled={!isValid} aria-busy={isBusy}>
          {t('general.button.save')}
        </DialogButton>
      </div>
    </form>
  );
}

import { useState } from 'react';

import type { ContactRecord } from '../../../protocol/contacts.ts';
import { DateField } from '../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../ui/StyledTextField.tsx';
import { Toggle } from '../../../ui/Toggle.tsx';
import { useTexts } from '../../core/useTexts.ts';
import type { SettingsDraft } from './settingsDraft.ts';

interface AbsenceFieldsProps {
  draft: SettingsDraft;
  onChange(changes: Partial<SettingsDraft>): void;
  colleagues: readonly ContactRecord[];
  /** The date that needs another look. */
  fault?: 'from' | 'until';
}

/** Today and later can be chosen; an absence that began earlier keeps its start. */
function earliest(start: Date | null): Date {
  const today = new Date(new Date().setHours(0, 0, 0, 0));
  return start && start < today ? start : today;
}

export function AbsenceFields({ draft, onChange, colleagues, fault }: AbsenceFieldsProps) {
  const t = useTexts();
  const { isPermanent, from, until, forwardTo } = draft;
  const [min] = useState(() => earliest(from));
  const isListed = forwardTo === '' || colleagues.some(({ _id }) => _id === forwardTo);
  return (
    <>
      <Toggle
        label={t('views.profile.availability.setAbesentForIndefiniteTime')}
        value={isPermanent}
        onChange={(isPermanent) =>
          onChange(isPermanent ? { isPermanent } : { isPermanent, from: null, until: null })
        }
      />
      {!isPermanent && (
        <div className="availability-span">
          <div className="absence-from">
            <DateField
              withTime
              minutesStep={1}
              label={t('views.profile.availability.from')}
              helperText={t('views.profile.availability.startOfAbsence')}
              value={from}
              min={min}
              onChange={(from) => onChange({ from })}
              error={fault === 'from'}
            />
          </div>
          <div className="absence-until">
            <DateField
              withTime
              minutesStep={1}
              label={t('views.profile.availability.until')}
              helperText={t(
                fault === 'until'
                  ? 'views.profile.availability.endBeforeStart'
                  : 'views.profile.availability.endOfAbsence',
              )}
              value={until}
              min={min}
              onChange={(until) => onChange({ until })}
              error={fault === 'until'}
              disabled={!from}
            />
          </div>
        </div>
      )}
      <StyledTextField
        select
        label={t('views.profile.availability.forwardCallsTo')}
        value={forwardTo}
        onChange={(event) => onChange({ forwardTo: event.target.value })}
        slotProps={{ select: { native: true }, inputLabel: { shrink: true } }}
      >
        <option value="">{t('views.profile.availability.doNotForwardCalls')}</option>
        {!isListed && <option value={forwardTo}>{t('views.profile.availability.isForwardingCalls')}</option>}
        {colleagues.map(({ _id, name }) => (
          <option key={_id} value={_id}>
            {name}
          </option>
        ))}
      </StyledTextField>
    </>
  );
}

import { Checkbox } from '../../../ui/inputs/Checkbox.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { weekdaysEnum, type Weekday } from './rules.ts';
import type { Fault, SettingsDraft } from './settingsDraft.ts';

interface PresenceFieldsProps {
  draft: SettingsDraft;
  onChange(changes: Partial<SettingsDraft>): void;
  /** The time that is missing. */
  fault?: Fault;
}

/** Working days, and the hours that hold on each of them. */
export function PresenceFields({ draft, onChange, fault }: PresenceFieldsProps) {
  const t = useTexts();
  const { weekdays, startOfWork, endOfWork } = draft;
  const toggle = (day: Weekday) =>
    onChange({
      weekdays: weekdays.includes(day) ? weekdays.filter((one) => one !== day) : [...weekdays, day],
    });
  return (
    <>
      <div className="availability-weekdays">
        {weekdaysEnum.map((day) => {
          const name = t(`general.label.weekday.${day.toLowerCase()}`);
          return (
            <label key={day}>
              <Checkbox label={name} checked={weekdays.includes(day)} onChange={() => toggle(day)} />
              {name}
            </label>
          );
        })}
      </div>
      {weekdays.length === 0 && <output>{t('views.profile.availability.presence.noDay')}</output>}
      <div className="availability-span">
        <StyledTextField
          type="time"
          label={t('views.profile.availability.from')}
          name="startOfWork"
          error={fault === 'startOfWork'}
          helperText={t(
            fault === 'startOfWork' ? 'views.login.error.required' : 'views.profile.availability.startOfWork',
          )}
          value={startOfWork}
          onChange={(event) => onChange({ startOfWork: event.target.value })}
          slotProps={{ inputLabel: { shrink: true } }}
        />
        <StyledTextField
          type="time"
          label={t('views.profile.availability.until')}
          name="endOfWork"
          error={fault === 'endOfWork'}
          helperText={t(
            fault === 'endOfWork' ? 'views.login.error.required' : 'views.profile.availability.endOfWork',
          )}
          value={endOfWork}
          onChange={(event) => onChange({ endOfWork: event.target.value })}
          slotProps={{ inputLabel: { shrink: true } }}
        />
      </div>
    </>
  );
}

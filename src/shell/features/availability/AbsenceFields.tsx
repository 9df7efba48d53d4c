import { useState } from 'react';

import { takesCalls } from '../../../shared/rules/availability.ts';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { DateField } from '../../../ui/inputs/dates/DateField.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { PendingRecords } from '../../components/records/PendingRecords.tsx';
import { useContacts } from '../../components/records/useContacts.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { isIncomplete, type Fault, type SettingsDraft } from './settingsDraft.ts';

interface AbsenceFieldsProps {
  draft: SettingsDraft;
  onChange(changes: Partial<SettingsDraft>): void;
  /** The date that needs another look. */
  fault?: Fault;
}

/** Today and later can be chosen; an absence that began earlier keeps its start. */
function earliest(start: Date | null): Date {
  const today = new Date(new Date().setHours(0, 0, 0, 0));
  return start && start < today ? start : today;
}

export function AbsenceFields({ draft, onChange, fault }: AbsenceFieldsProps) {
  const t = useTexts();
  const { records: contacts, retry } = useContacts();
  const colleagues = Array.isArray(contacts) ? contacts.filter(({ role }) => takesCalls(role)) : [];
  const { isPermanent, from, until, forwardTo } = draft;
  const [min] = useState(() => earliest(from));
  const hint = (name: 'from' | 'until', usual: string) => {
    if (fault !== name) return t(`views.profile.availability.${usual}`);
    return t(
      isIncomplete(draft[name]) ? 'views.login.error.required' : 'views.profile.availability.endBeforeStart',
    );
  };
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
              helperText={hint('from', 'startOfAbsence')}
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
              helperText={hint('until', from && !until ? 'status.time.indefinitely' : 'endOfAbsence')}
              value={until}
              min={min}
              onChange={(until) => onChange({ until })}
              error={fault === 'until'}
              disabled={!from}
            />
          </div>
        </div>
      )}
      <Choice
        label={t('views.profile.availability.forwardCallsTo')}
        options={[
          { value: '', text: t('views.profile.availability.doNotForwardCalls') },
          ...(isListed
            ? []
            : [{ value: forwardTo, text: t('views.profile.availability.isForwardingCalls') }]),
          ...colleagues.map(({ _id, name }) => ({ value: _id, text: name })),
        ]}
        value={forwardTo}
        onChange={(forwardTo) => onChange({ forwardTo })}
      />
      {contacts === 'failed' && <PendingRecords records={contacts} retry={retry} />}
    </>
  );
}

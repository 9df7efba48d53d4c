import type { ReactNode } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { HistoryScreen } from '../historyScreen.ts';

export function FilterPanel({ screen }: { screen: HistoryScreen }) {
  const t = useTexts();
  const { contacts, filters, teams } = useValue(screen);
  const { setFilters } = screen;
  const all = t('dialog.callhistory.sidenav.text.option.all');
  const people = contacts
    .filter(({ email }) => email)
    .map(({ email, name }) => ({ value: email, text: name || email }))
    .toSorted((a, b) => a.text.localeCompare(b.text));

  return (
    <div className="call-filters">
      <Group icon="today">
        <DateField
          label={t('dialog.callhistory.sidenav.text.from')}
          value={filters.myDate}
          onChange={(myDate) => setFilters({ myDate })}
        />
      </Group>
      <Group icon="event">
        <DateField
          label={t('dialog.callhistory.sidenav.text.until')}
          value={filters.myDate2}
          onChange={(myDate2) => setFilters({ myDate2 })}
        />
      </Group>
      <Group icon="person">
        <Choice
          label={t('dialog.callhistory.sidenav.text.searchForParticipants')}
          options={[{ value: '', text: t('dialog.callhistory.sidenav.text.selectNone') }, ...people]}
          value={filters.selectedContact}
          onChange={(selectedContact) => setFilters({ selectedContact })}
        />
      </Group>
      <Group icon="task_alt">
        <Buttons
          title={t('dialog.callhistory.sidenav.text.problem.status')}
          choices={[
            ['ALL', all],
            ['SOLVED', t('dialog.callhistory.sidenav.text.status.option.solved')],
            ['UNSOLVED', t('dialog.callhistory.sidenav.text.status.option.unsolved')],
          ]}
          value={filters.status}
          onChange={(status) => setFilters({ status })}
        />
      </Group>
      <Group icon="share">
        <Buttons
          title={t('dialog.callhistory.sidenav.text.knowledgebase')}
          choices={[
            ['ALL', all],
            ['SHARED', t('dialog.callhistory.sidenav.text.knowledgebase.option.shared')],
            ['MINE', t('dialog.callhistory.sidenav.text.knowledgebase.option.own')],
          ]}
          value={filters.knowledgebase}
          onChange={(knowledgebase) => setFilters({ knowledgebase })}
        />
      </Group>
      <Group icon="groups">
        <Choice
          label={t('dialog.callhistory.sidenav.text.team')}
          options={[{ value: '', text: all }, ...teams.map(({ _id, name }) => ({ value: _id, text: name }))]}
          value={filters.team}
          onChange={(team) => setFilters({ team })}
        />
      </Group>
    </div>
  );
}

function Group({ icon, children }: { icon: string; children: ReactNode }) {
  return (
    <div className="call-filter">
      <Icon name={icon} />
      {children}
    </div>
  );
}

interface ButtonsProps<Value> {
  title: string;
  choices: [NoInfer<Value>, string][];
  value: Value;
  onChange(value: Value): void;
}

function Buttons<Value extends string>({ title, choices, value, onChange }: ButtonsProps<Value>) {
  return (
    <fieldset>
      <legend>{title}</legend>
      {choices.map(([choice, text]) => (
        <button
          key={choice}
          type="button"
          className="bar-button"
          aria-pressed={choice === value}
          onClick={() => onChange(choice)}
          vuzix-focus="true"
        >
          {text}
        </button>
      ))}
    </fieldset>
  );
}

import { useId } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import {
  addParameter,
  changeParameter,
  deleteParameter,
  isHeaderName,
  isParameterValid,
  startEditing,
  type EditedHook,
  type EditedParameter,
  type ListName,
} from './rules.ts';

const TEXT = 'dialog.eventapi.edit.text';

interface ParameterListProps {
  hook: EditedHook;
  list: ListName;
  onChange(change: (hook: EditedHook) => EditedHook): void;
}

/** The values that go into one part of the request. */
export function ParameterList({ hook, list, onChange }: ParameterListProps) {
  const t = useTexts();
  return (
    <section>
      <h3>{t(`${TEXT}.${list}parameters`)}</h3>
      {hook.parameters[list].length > 0 && (
        <ul className="webhook-parameters">
          {hook.parameters[list].map((entry, place) => (
            <Parameter
              // Entries have no name of their own, and only the last can come anew.
              // oxlint-disable-next-line react/no-array-index-key
              key={place}
              entry={entry}
              list={list}
              onPress={() => onChange((before) => startEditing(before, list, place))}
              onChange={(changes) => onChange((before) => changeParameter(before, list, place, changes))}
              onDelete={() => onChange((before) => deleteParameter(before, list, place))}
            />
          ))}
        </ul>
      )}
      <button
        type="button"
        className="bar-button"
        onClick={() => onChange((before) => addParameter(before, list))}
      >
        <Icon name="content:add" />
        {t(`${TEXT}.${list}parameters.add`)}
      </button>
    </section>
  );
}

interface ParameterProps {
  entry: EditedParameter;
  list: ListName;
  onPress(): void;
  onChange(changes: Partial<EditedParameter>): void;
  onDelete(): void;
}

function arriveAt(panel: HTMLElement | null) {
  panel?.scrollIntoView({ block: 'nearest' });
  // The button that adds an entry stands below it, and the keys would go on from there.
  const isOpenedByItsRow = panel?.previousElementSibling === document.activeElement;
  if (!isOpenedByItsRow) panel?.querySelector('select')?.focus({ preventScroll: true });
}

function Parameter({ entry, list, onPress, onChange, onDelete }: ParameterProps) {
  const t = useTexts();
  const panelId = useId();
  const { isDynamic, editing = false } = entry;
  const isValid = isParameterValid(entry, list);
  const type = isDynamic ? 'dynamic' : 'static';
  const facts = [
    ['parametertype', type],
    ['key', (isDynamic || list === 'path') && entry.key],
    ['value', entry.value],
  ] as const;

  const field = (name: 'source' | 'key' | 'headerKey' | 'value' | 'example', label: string) => (
    <StyledTextField
      label={label}
      required={list !== 'body' && name !== 'example'}
      value={entry[name] ?? ''}
      error={name === 'headerKey' && Boolean(entry.headerKey) && !isHeaderName(entry.headerKey!)}
      onChange={({ target }) => onChange({ [name]: target.value })}
    />
  );
  return (
    <li className={editing ? 'is-selected' : isValid ? '' : 'is-erroneous'}>
      <button type="button" aria-expanded={editing} aria-controls={panelId} onClick={onPress}>
        <Icon
          name={isValid ? 'action:done' : 'alert:error'}
          className={isValid ? 'is-valid' : 'is-invalid'}
          label={isValid ? undefined : t('dialog.eventapi.edit.problems.parameters')}
        />
        {facts.map(([name, value]) => (
          <span key={name}>
            <small>{t(`${TEXT}.${name}`)}</small>
            {value || '-'}
          </span>
        ))}
        <Icon name={editing ? 'expand_less' : 'expand_more'} />
      </button>
      {editing && (
        <div id={panelId} ref={arriveAt} className="webhook-fields">
          <Choice
            label={t(`${TEXT}.parametertype`)}
            options={['dynamic', 'static'].map((value) => ({ value, text: value }))}
            value={type}
            onChange={(chosen) => onChange({ isDynamic: chosen === 'dynamic' })}
          />
          <Choice
            label={t(`${TEXT}.valuetype`)}
            options={(['String', 'Number'] as const).map((value) => ({ value, text: value }))}
            value={entry.dataType}
            onChange={(dataType) => onChange({ dataType })}
          />
          {isDynamic && field('source', t(`${TEXT}.source`))}
          {(isDynamic || list !== 'header') && field('key', t(`${TEXT}.key`))}
          {list === 'header' && field('headerKey', t(`${TEXT}.headerkey`))}
          {field('value', `${t(`${TEXT}.value`)}${isDynamic ? ' $(key)' : ''}`)}
          {field('example', t(`${TEXT}.exampleparameter`))}
          <button type="button" className="bar-button" onClick={onDelete}>
            <Icon name="action:delete" />
            {t('general.button.delete')}
          </button>
        </div>
      )}
    </li>
  );
}

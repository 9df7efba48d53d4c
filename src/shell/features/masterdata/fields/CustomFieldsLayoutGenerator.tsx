import MenuItem from '@mui/material/MenuItem';

import type { CustomField } from '../../../../protocol/customFields.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { displayName } from './rules.ts';

interface CustomFieldsLayoutGeneratorProps {
  /** Ids, in their order. */
  fields: readonly string[];
  /** All fields that there are. */
  known: readonly CustomField[];
  /** The field that "Add field" adds; saving adds it, too. */
  chosen: string;
  onChange(changes: { fields?: string[]; chosen?: string }): void;
}

/** Puts the fields of a machine type together, one after the other. */
export function CustomFieldsLayoutGenerator(props: CustomFieldsLayoutGeneratorProps) {
  const { fields, known, chosen, onChange } = props;
  const { texts } = useShell();
  const t = useTexts();
  const named = known.map((field) => ({ ...field, text: displayName(field, texts.language.get()) }));
  const selectable = named.filter(
    ({ _id, for: relations }) => relations?.includes('machines') && !fields.includes(_id),
  );

  const addCustomField = () => onChange({ fields: [...fields, chosen], chosen: '' });
  return (
    <>
      <div className="field-choice">
        <StyledTextField
          select
          fullWidth
          label={t('views.directive.machine.types.layout.selectNewField')}
          disabled={selectable.length === 0}
          value={chosen}
          onChange={({ target }) => onChange({ chosen: target.value })}
        >
          {selectable.map(({ _id, text }) => (
            <MenuItem key={_id} value={_id}>
              {text}
            </MenuItem>
          ))}
        </StyledTextField>
        <button
          type="button"
          className="bar-button"
          disabled={!chosen}
          onClick={addCustomField}
          vuzix-focus="true"
        >
          {t('views.directive.machine.types.layout.addField')}
        </button>
      </div>
      <ul className="field-layout">
        {fields
          .flatMap((id) => named.find(({ _id }) => _id === id) ?? [])
          .map(({ _id, text }) => (
            <li key={_id}>
              {text}
              <IconButton
                icon="action:delete"
                label={`${t('general.button.delete')}: ${text}`}
                onClick={() => onChange({ fields: fields.filter((id) => id !== _id) })}
              />
            </li>
          ))}
      </ul>
    </>
  );
}

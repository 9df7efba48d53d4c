import { useId, type ReactNode } from 'react';

import { CALL_NOTES_LIMITS } from '../../../../protocol/conference.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { TagInput } from '../../../../ui/inputs/TagInput.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { offeredFields, requiredFields, type Field } from './provideRules.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import type { Extension } from './useExtension.ts';

const { action } = remoteServiceSlice;

function bringIntoSight(field: HTMLElement | null) {
  field?.scrollIntoView({ block: 'nearest' });
  field?.querySelector<HTMLElement>('input, textarea')?.focus();
}

/** Tags, title and description of the session, each behind a row of its own. */
export default function CallInformationFields({ extension }: { extension: Extension }) {
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  const id = useId();
  const information = useWidgetsState((state) => remoteServiceSlice.of(state).callInformation);
  const { config, expanded } = extension;
  const required = requiredFields(config);

  const textField = (field: 'title' | 'description') => ({
    fullWidth: true,
    required: required.includes(field),
    placeholder: t(`conference.notes.text.${field}`),
    value: information[field],
    // A field that a link filled stays open when it is emptied.
    onFocus: () => extension.expand(field),
    slotProps: { htmlInput: { 'aria-labelledby': id + field, maxLength: CALL_NOTES_LIMITS[field] } },
  });
  const inputs: Record<Field, ReactNode> = {
    tags: (
      <TagInput
        fullWidth
        required={required.includes('tags')}
        placeholder={t('conference.notes.placeholder.tags')}
        value={information.tags}
        onChange={(tags) => {
          extension.expand('tags');
          dispatch(action('REMOTE_SERVICE/SET_CALL_IINFORMATION_TAGS', tags));
        }}
        inputValue={extension.pendingTag}
        onInputChange={(_, text) => extension.setPendingTag(text)}
      />
    ),
    title: (
      <StyledTextField
        {...textField('title')}
        onChange={({ target }) => dispatch(action('REMOTE_SERVICE/SET_CALL_INFORMATION_TITLE', target.value))}
      />
    ),
    description: (
      <StyledTextField
        {...textField('description')}
        multiline
        minRows={3}
        maxRows={10}
        onChange={({ target }) =>
          dispatch(action('REMOTE_SERVICE/SET_CALL_INFORMATION_DESCRIPTION', target.value))
        }
      />
    ),
  };

  return (
    <Themed>
      <div className="provide-fields">
        {offeredFields(config).map((field) => {
          const isOpen = expanded.includes(field);
          return (
            <div key={field} ref={isOpen && field === extension.opened ? bringIntoSight : undefined}>
              <button
                type="button"
                className="provide-field-row"
                aria-expanded={isOpen}
                onClick={() => extension.expand(field, !isOpen)}
              >
                <Icon name={isOpen ? 'remove_circle_outline' : 'add_circle_outline'} />
                <span id={id + field}>
                  {t(`provide.provideService.moreButton.${field}`)}
                  {required.includes(field) && '*'}
                </span>
              </button>
              {isOpen && inputs[field]}
            </div>
          );
        })}
        {required.length > 0 && <small>{t('general.label.required')}</small>}
      </div>
    </Themed>
  );
}

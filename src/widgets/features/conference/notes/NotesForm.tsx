import { useEffect, useRef } from 'react';

import type { WrittenNotes } from '../../../../protocol/conference.ts';
import type { RemoteServiceConfig } from '../../../../protocol/connection.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { TagInput } from '../../../../ui/inputs/TagInput.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

interface NotesFormProps {
  /** The form has each field that has an entry here, whatever the entry says. */
  fields: NonNullable<RemoteServiceConfig['ref_data']>;
  notes: WrittenNotes;
  onChange(notes: WrittenNotes): void;
  /** The text that is typed in the field of the tags. */
  tag: string;
  onTag(text: string): void;
  isRefused?: boolean;
  /** The texts that others have saved in fields that this member has changed, too. */
  newer: Partial<WrittenNotes>;
}

export function NotesForm({ fields, notes, onChange, tag, onTag, isRefused, newer }: NotesFormProps) {
  const t = useTexts();
  const form = useRef<HTMLDivElement>(null);
  // The button that had the focus is gone.
  useEffect(() => form.current?.querySelector<HTMLElement>('input, textarea')?.focus(), []);
  const news = useRef<HTMLOutputElement>(null);
  const newsCount = Object.keys(newer).length + Number(isRefused === true);
  // On a low window it stands below the edge.
  useEffect(() => {
    if (newsCount > 0) news.current?.scrollIntoView({ block: 'nearest' });
  }, [newsCount]);

  const textField = (name: 'title' | 'description') => ({
    className: `conference-notes-${name}-textfield`,
    placeholder: t(`conference.notes.text.${name}`),
    // The call refuses a text that is too long. A limit here would cut off the end of what is pasted, without a word.
    slotProps: { htmlInput: { 'aria-label': t(`conference.notes.text.${name}`) } },
    value: notes[name],
    onChange: ({ target }: { target: { value: string } }) => onChange({ ...notes, [name]: target.value }),
  });

  return (
    <Themed>
      <div ref={form} className="conference-notes conference-panel-content">
        {fields.title && <StyledTextField id="title" {...textField('title')} />}
        {fields.description && (
          <StyledTextField multiline minRows={3} maxRows={10} {...textField('description')} />
        )}
        {fields.tags && (
          <TagInput
            value={notes.tags}
            onChange={(tags) => onChange({ ...notes, tags })}
            inputValue={tag}
            onInputChange={(_, text) => onTag(text)}
          />
        )}
        <output ref={news}>
          {isRefused && <p>{t('conference.notes.text.notSaved')}</p>}
          {Object.values(newer).map((text) => (
            <p
              key={String(text)}
            >{`${t('conference.notes.text.savedMeanwhile')}: ${[text].flat().join(', ')}`}</p>
          ))}
        </output>
      </div>
    </Themed>
  );
}

import { useEffect, useRef } from 'react';

import type { RemoteServiceConfig } from '../../../../protocol/connection.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { TagInput } from '../../../../ui/inputs/TagInput.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

export interface Notes {
  title: string;
  description: string;
  tags: string[];
}

interface NotesFormProps {
  /** A field is there when it has an entry, whatever that says. */
  fields: NonNullable<RemoteServiceConfig['ref_data']>;
  notes: Notes;
  onChange(notes: Notes): void;
}

export function NotesForm({ fields, notes, onChange }: NotesFormProps) {
  const t = useTexts();
  const form = useRef<HTMLDivElement>(null);
  // The button that had the focus is gone.
  useEffect(() => form.current?.querySelector<HTMLElement>('input, textarea')?.focus(), []);

  const textField = (name: 'title' | 'description') => ({
    className: `conference-notes-${name}-textfield`,
    placeholder: t(`conference.notes.text.${name}`),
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
        {fields.tags && <TagInput value={notes.tags} onChange={(tags) => onChange({ ...notes, tags })} />}
      </div>
    </Themed>
  );
}

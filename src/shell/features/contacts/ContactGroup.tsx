import { useId, useRef } from 'react';

import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { Skill } from '../../../protocol/skills.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { tagsOf } from '../masterdata/skills/tagsOf.ts';
import type { ContactActions } from './contactActions.ts';
import { ContactRow } from './ContactRow.tsx';
import type { createSelection } from './selection.ts';

interface ContactGroupProps {
  /** An initial letter, or the name of a team. */
  name: string;
  contacts: readonly ContactRecord[];
  skills: readonly Skill[];
  actions: ContactActions;
  selection: ReturnType<typeof createSelection>;
  voiceCommandsVisible: boolean;
}

export function ContactGroup(props: ContactGroupProps) {
  const { name, contacts, skills, actions, selection, voiceCommandsVisible } = props;
  const { platform } = useShell();
  const t = useTexts();
  const id = useId();
  const group = useRef<HTMLElement>(null);
  const { type, participants } = useValue(selection.state);
  return (
    <section ref={group} className="contact-group" aria-labelledby={id}>
      <h2 id={id}>
        {platform.hmt1 ? (
          <button
            type="button"
            aria-label={t('dialog.contacts.hmt1.jumpTo', { character: name + name })}
            // The heading sticks to the top, and would lead to the end of a group that one has passed.
            onClick={() => group.current?.scrollIntoView()}
          >
            {name}
          </button>
        ) : (
          name
        )}
      </h2>
      <ul>
        {contacts.map((contact, index) => (
          <ContactRow
            key={contact._id}
            contact={contact}
            tags={tagsOf(contact, skills)}
            actions={actions}
            isSelected={type ? participants.some(({ _id }) => _id === contact._id) : undefined}
            onSelect={() => selection.toggleGroup(contact)}
            voiceLabel={platform.hmt1 ? `${name}${index + 1}` : undefined}
            voiceCommandsVisible={voiceCommandsVisible}
          />
        ))}
      </ul>
    </section>
  );
}

import { useEffect, useRef, useState } from 'react';

import { useBookmark } from '../../../ui/hooks/useBookmark.ts';
import { SELDOM, useNow } from '../../../ui/hooks/useNow.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createContactActions } from './contactActions.ts';
import { ContactGroup } from './ContactGroup.tsx';
import { ContactHeader } from './ContactHeader.tsx';
import { createContactList, hasTooMany, type ContactChoice } from './contactList.ts';
import { maxDisplayItems, shownIn } from './rules.ts';
import { createSelection, type SelectType } from './selection.ts';

import './contactList.css';

interface ContactListProps {
  /** The name under which the list stays where it was. */
  name?: string;
  /** Opens to choose people for it. */
  selectType?: SelectType;
  /** Shows on the HMT-1 what to say. */
  voiceCommandsVisible?: boolean;
}

/** The person's colleagues, and which of them can be reached. */
export function ContactList({ name = '', selectType, voiceCommandsVisible = false }: ContactListProps) {
  const shell = useShell();
  const t = useTexts();
  const { view, keep, entries } = useBookmark<ContactChoice>(name, {
    groupBy: 'alphabetical',
    query: '',
  });
  const [list] = useState(() => createContactList(shell, view));
  const [actions] = useState(() => createContactActions(shell));
  const [selection] = useState(() => createSelection(shell, actions, selectType ?? null));
  const wrapper = useRef<HTMLDivElement>(null);
  const now = useValue(list.state);
  const { groupBy, query, contacts, skills, hasFailed } = now;
  // Draws the buttons anew when the person's rights change.
  useAccess();
  // Working hours and absences begin and end while the list is open.
  useNow(SELDOM);

  useEffect(() => keep({ groupBy, query }), [keep, groupBy, query]);
  useEffect(() => list.start(), [list]);
  useEffect(() => selection.stop, [selection]);
  useEffect(
    () =>
      shell.broadcasts.on('contactlist:scroll', ({ direction }) => {
        const step = 0.8 * (innerHeight - 64);
        wrapper.current?.scrollBy({ top: direction === 'up' ? -step : step });
      }),
    [shell],
  );

  const isHidden = hasTooMany(now);
  const groups = Object.entries(contacts ?? {}).flatMap(([key, group]) => {
    const shown = shownIn(group, query);
    return shown.length > 0 ? [{ key, shown }] : [];
  });

  const content = () => {
    if (isHidden) {
      return <ListNotice icon="search" text={t('directive.contact.list.tooManyContactsToDisplay')} />;
    }
    if (!contacts && hasFailed) {
      const text = t('general.label.systemNotReachable');
      return <ListNotice icon="cloud_off" text={text} onRetry={() => void list.load()} />;
    }
    if (!contacts) return <ListNotice text={t('general.label.loading')} />;
    if (groups.length === 0) {
      const [icon, text] = query ? ['search_off', 'noMatches'] : ['social:group', 'noContacts'];
      return <ListNotice icon={icon} text={t(`directive.contact.list.${text}`)} />;
    }
    return (
      <div ref={entries}>
        {groups.map(({ key, shown }) => (
          <ContactGroup
            key={key}
            name={key}
            contacts={shown}
            skills={skills}
            {...{ actions, selection, voiceCommandsVisible }}
          />
        ))}
      </div>
    );
  };
  const isCut = !isHidden && groups.some(({ shown }) => shown.length === maxDisplayItems);
  return (
    <div className="contact-list">
      <ContactHeader list={list} selection={selection} />
      <section
        ref={wrapper}
        id="contacts-lists-wrapper"
        aria-label={t('feature.title.contacts')}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll it, also while nothing inside can take the focus
        tabIndex={0}
      >
        {isCut && <p>{t('directive.contact.list.maxDisplayItemsReached', { num: maxDisplayItems })}</p>}
        {content()}
      </section>
    </div>
  );
}

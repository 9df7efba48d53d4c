import type { ContactRecord } from '../../../protocol/contacts.ts';
import { searchable } from '../../../shared/rules/searchable.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';

import './chat.css';

interface ContactOffersProps {
  contacts: readonly ContactRecord[];
  search: string;
  icon: string;
  onChoose(contact: ContactRecord): void;
}

const MOST = 5;

/** The first contacts that fit a search. */
export function ContactOffers({ contacts, search, icon, onChoose }: ContactOffersProps) {
  const wanted = searchable(search.trim());
  const offers = contacts
    .map((contact) => ({ contact, text: `${contact.name} (${contact.email})` }))
    .filter(({ text }) => wanted && searchable(text).includes(wanted))
    .slice(0, MOST);
  if (offers.length === 0) return null;
  return (
    <ul className="chat-offers">
      {offers.map(({ contact, text }) => (
        <li key={contact._id}>
          <button type="button" className="bar-button" onClick={() => onChoose(contact)}>
            <Icon name={icon} />
            <span className="chat-one-line">{text}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}

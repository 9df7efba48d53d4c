import type { ContactRecord, ContactSearch } from '../../../src/protocol/contacts.ts';
import { hasText } from '../../../src/shared/rules/searchable.ts';
import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';
import { createContacts } from './contacts.ts';

/** The words of a search that names no field are looked for in the name. */
const SEARCHABLE = ['name', 'email'] as const;

function search(
  contacts: ContactRecord[],
  { search = '', field = 'name', limit = '' }: Partial<Record<keyof ContactSearch, string>>,
) {
  const fields = SEARCHABLE.filter((name) => field.includes(name));
  const found = contacts.filter((contact) =>
    hasText(
      fields.map((name) => contact[name]),
      search.trim(),
    ),
  );
  return found.slice(0, Number(limit) || undefined);
}

const LISTING = { work: 5 };

export const contacts: ApiFamily = (route, platform) => {
  const contacts = platform.service(createContacts);

  route('GET /api/users/me/contacts', LISTING, (c, { query }) => {
    const user = signedIn(c, platform);
    const groupBy = c.req.query('groupBy');
    if (groupBy === 'alphabetical') return contacts.byInitial(user);
    if (c.req.query('sortBy') === 'alphabet') {
      return Object.entries(contacts.byInitial(user)).flatMap(([rowHeader, rows]) => [
        { rowHeader },
        ...rows,
      ]);
    }
    if (groupBy !== 'team') return search(contacts.all(user), query);
    const teams = contacts.byTeam(user);
    return c.req.query('sortBy') ? teams : Object.fromEntries(teams.map(({ name, user }) => [name, user]));
  });

  route('GET /api/users/me/contacts/metadata', LISTING, (c) => ({
    count: contacts.all(signedIn(c, platform)).length,
  }));
};

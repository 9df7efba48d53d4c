import type { ContactRecord } from '../../../src/protocol/contacts.ts';
import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

/** The words of a search that names no field are looked for in the name. */
const SEARCHABLE = ['name', 'email'] as const;

function search(
  contacts: ContactRecord[],
  { search = '', field = 'name', limit = '' }: Record<string, string>,
) {
  const text = search.trim().toLowerCase();
  const fields = SEARCHABLE.filter((name) => field.includes(name));
  const found = contacts.filter((contact) =>
    fields.some((name) => contact[name].toLowerCase().includes(text)),
  );
  return found.slice(0, Number(limit) || undefined);
}

export const contacts: ApiFamily = (api, platform) => {
  const { contacts, records } = platform;

  api.get('/api/users/me/contacts', (c) => {
    const user = signedIn(c, platform);
    const { groupBy, sortBy, ...wanted } = c.req.query();
    if (groupBy === 'alphabetical') return c.json(contacts.byInitial(user));
    if (groupBy !== 'team') return c.json(search(contacts.all(user), wanted));
    const teams = contacts.byTeam(user);
    return c.json(sortBy ? teams : Object.fromEntries(teams.map(({ name, user }) => [name, user])));
  });

  api.get('/api/users/me/contacts/metadata', (c) =>
    c.json({ count: contacts.all(signedIn(c, platform)).length }),
  );

  api.get('/api/customField', (c) => {
    signedIn(c, platform);
    return c.json(records.customFields.all());
  });
};

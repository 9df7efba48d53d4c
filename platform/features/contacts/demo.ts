import type { Absence, AvailabilityRecord, Presence } from '../../../src/protocol/availability.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import { DAY } from '../../core/time.ts';
import { FIELD_SERVICE, SERVICE_CENTER } from '../account/demo.ts';

const FIRST_NAMES =
  'Aiko Amara Ben Carla Chidi Dana Diego Elif Emil Fatima Finn Greta Hana Hugo Ines Ivan Jana Jonas Kofi Leila Lukas Mai Marco Nadia Noah Olga Pablo Rania Sofia Timo Wei Yusuf'.split(
    ' ',
  );
const LAST_NAMES =
  'Adler Bauer Costa Demir Eriksen Fischer Garcia Haddad Ivanov Jensen Keller Lehmann Meyer Novak Okafor Park Quandt Rossi Sato Tanaka Ulrich Varga Weber Xu Yilmaz Zhang Brandt Conti Dubois Engel'.split(
    ' ',
  );

/** What they can do, by the id of the skill. */
const SKILLS: Record<string, string[]> = {
  machines: ['Presses', 'Lathes', 'Robots', 'Conveyors'],
  languages: ['Deutsch', 'Español', 'Türkçe', '日本語'],
};

const absence = (changes: Partial<Absence>): Absence => ({
  calls_forward_to: null,
  from: null,
  until: null,
  message: '',
  ...changes,
});

const since = (days: number) => new Date(Date.now() - days * DAY).toISOString();

/** Office hours, by the clock of the machine that runs the platform. */
const officeHours: Presence = {
  weekdays: '1111100',
  from: new Date(2024, 0, 1, 8).toISOString(),
  until: new Date(2024, 0, 1, 17).toISOString(),
  timeZone: null,
};

/** A few are away, forward their calls, or keep office hours. */
function availabilityOf(place: number): AvailabilityRecord | undefined {
  const ways: Record<number, AvailabilityRecord> = {
    3: { presence: null, absence: absence({ from: since(0) }) },
    7: { presence: null, absence: absence({ from: since(1), until: since(-60), message: 'On holiday' }) },
    11: { presence: null, absence: absence({ calls_forward_to: 'expert' }) },
    15: { presence: officeHours, absence: null },
  };
  return ways[place % 19];
}

const valueOf = (values: string[], place: number) => [values[place % values.length]!];

const COLLEAGUES = 95;
const COLLEAGUE = 'colleague-';

/** Colleagues whom nobody plays, unless somebody signs in as one. */
export const isColleague = ({ _id }: Pick<StoredUser, '_id'>) => _id.startsWith(COLLEAGUE);

/** Every sixth never comes online by itself. */
export const staysAway = ({ _id }: Pick<StoredUser, '_id'>) => Number(_id.slice(COLLEAGUE.length)) % 6 === 0;

function colleague(place: number): Pick<StoredUser, '_id' | 'name' | 'email'> {
  const first = FIRST_NAMES[place % FIRST_NAMES.length]!;
  const last = LAST_NAMES[(place * 7) % LAST_NAMES.length]!;
  const email = `${first}.${last}@example.com`.toLowerCase();
  return { _id: `${COLLEAGUE}${place}`, name: `${first} ${last}`, email };
}

/**
 * Fills two teams, so that the expert has 100 contacts: as many as a list shows at once. The lead has one more, in a
 * third team.
 */
export function addDemoContacts(records: Records, password: string) {
  const { users } = records;
  const teams = [SERVICE_CENTER, FIELD_SERVICE];

  for (let place = 0; place <= COLLEAGUES; place++) {
    const team = place === COLLEAGUES ? 'partners' : teams[place % 2]!;
    users.save({
      ...colleague(place),
      role: team === teams[0] ? 'expert' : 'technician',
      language: 'en',
      team,
      teams: [team],
      password,
      availability: availabilityOf(place),
      pushInfo: place % 4 === 1 ? [{ pushToken: `${COLLEAGUE}${place}`, pushType: 'demo' }] : [],
      customValues: Object.entries(SKILLS)
        .filter((_, index) => (place + index) % 3 === 0)
        .map(([id, values]) => ({ id, value: valueOf(values, place) })),
    });
  }

  records.teams.save({ _id: 'partners', name: 'Partners', features: [] });
  const extend = (id: string, changes: Partial<StoredUser>) => {
    const user = users.get(id);
    if (user) users.save({ ...user, ...changes });
  };
  extend('expert', { teams });
  extend('lead', {
    teams: [...teams, 'partners'],
    availability: { presence: null, absence: absence({ calls_forward_to: 'expert' }) },
  });
}

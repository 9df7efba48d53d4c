/*
 * Lets administrators list, create, change and delete teams. Who belongs to a team is stored with
 * each person, so listings are worked out from the people, and members are changed through the
 * accounts service. `createTeams` does the work on the records, while the routes check the caller
 * and the form. A team is saved before its members are set, and emptied before it is removed.
 */
import { randomUUID } from 'node:crypto';

import type { Context } from 'hono';

import type { Team } from '../../../src/protocol/administration.ts';
import { events } from '../../../src/shared/events.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredTeam, StoredUser } from '../../core/records.ts';
import { administrator, found } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { createAccounts } from './accounts.ts';
import { asFeatures, USUAL } from './features.ts';

const TEAM = {
  name: 'text',
  allowHololens: 'flag',
  user: ['text'],
  apiUsers: ['text'],
  toldMembers: ['text'],
  features: [{ id: 'text', isEnabled: 'flag' }],
} as const;

type TeamForm = Shaped<typeof TEAM>;

const LONGEST_NAME = 100;

const isApiUser = ({ role }: StoredUser) => role === 'api-user';

/** The teams and who is in them, which is stored with the people. */
export function createTeams({
  records: { teams, users, together },
  presence,
  service,
}: Pick<Platform, 'records' | 'presence' | 'service'>) {
  const accounts = service(createAccounts);
  const news = events<{ deleted: StoredTeam }>();

  // Members are found by the team's id in each person's `teams` and split by role. `all` passes
  // `people` in, so that they are read once and not again for every team.
  function asListed({ features, ...team }: StoredTeam, people = users.all()): Team {
    const members = people.filter((user) => user.teams.includes(team._id));
    const idsOf = (group: StoredUser[]) => group.map(({ _id }) => _id);
    return {
      ...team,
      user: idsOf(members.filter((user) => !isApiUser(user))),
      apiUsers: idsOf(members.filter(isApiUser)),
      features: features.map((id) => ({ id, isEnabled: true })),
    };
  }

  return {
    all(): Team[] {
      const people = users.all();
      return teams.all().map((team) => asListed(team, people));
    },
    asListed,
    /** The team of this name, in capitals or not; `except` is passed over. */
    named(name: string, except?: string): StoredTeam | undefined {
      const wanted = name.trim().toLowerCase();
      return teams.all().find((team) => team._id !== except && team.name.toLowerCase() === wanted);
    },
    save(changes: Partial<StoredTeam>): StoredTeam {
      const before = teams.get(changes._id ?? '');
      // Later spreads win: a new team gets a random id and the usual features, a known one keeps
      // what `changes` doesn't mention. A key that is present wins even if it is undefined, so for
      // a new team `_id` must be left out altogether.
      const saved = teams.save({ _id: randomUUID(), name: '', features: USUAL, ...before, ...changes });
      // The lists are compared as joined text, so a mere change of order counts as well. A new
      // team has no `before` and tells nobody.
      if (before && String(before.features) !== String(saved.features)) {
        const features = asFeatures(saved.features);
        for (const { email, team } of users.all()) {
          // Goes by the one `team` of a person, not by the whole list in `teams`.
          if (team === saved._id) presence.send(email, 'features:updated', { team, features });
        }
      }
      return saved;
    },
    /** Puts people in and takes them out, and leaves those alone of whom the form says nothing new. */
    setMembers(id: string, { user, apiUsers, toldMembers }: TeamForm) {
      const wanted = new Set([...(user ?? []), ...(apiUsers ?? [])]);
      const told = toldMembers && new Set(toldMembers);
      together(() => {
        for (const person of users.all()) {
          const isWanted = wanted.has(person._id);
          const isListed = isApiUser(person) ? apiUsers : user;
          // Passes over people whose list the form lacks, and those for whom it wants just what it
          // was told. Told a and b, and wanting a and c, it leaves a alone, takes b out and puts c
          // in, whatever others did to a meanwhile. Without `toldMembers` the lists count as
          // complete.
          if (!isListed || told?.has(person._id) === isWanted) continue;
          const isMember = person.teams.includes(id);
          if (isMember && !isWanted) accounts.leave(person, id);
          if (!isMember && isWanted) accounts.join(person, id);
        }
      });
    },
    remove(team: StoredTeam) {
      together(() => {
        for (const user of users.all()) if (user.teams.includes(team._id)) accounts.leave(user, team._id);
        teams.remove(team._id);
        // Listeners get the record itself, since by now the team can't be looked up any more.
        news.send('deleted', team);
      });
    },
    /** Tells of every team that was deleted. */
    on: news.on,
  };
}

export const teams: ApiFamily = (route, platform) => {
  const { records } = platform;
  const service = platform.service(createTeams);

  const known = (id: string): StoredTeam => found(records.teams.get(id));

  route('GET /api/teams', (c) => {
    administrator(c, platform);
    return service.all();
  });

  route('GET /api/teams/:id', (c) => {
    administrator(c, platform);
    const team = service.asListed(known(c.req.param('id')));
    // Meant to come back with the form, so that `setMembers` can tell what was altered there from
    // what others changed in the meantime.
    return { ...team, toldMembers: [...team.user, ...(team.apiUsers ?? [])] };
  });

  const save = async (c: Context, form: TeamForm, before?: StoredTeam) => {
    // A form without a name keeps the present one, but a name of blanks is trimmed to nothing and
    // refused.
    const name = (form.name ?? before?.name ?? '').trim().slice(0, LONGEST_NAME);
    // The team's own id is passed over, or saving it under its present name would count as a
    // clash.
    const message = !name ? 'TEAM_NAME_REQUIRED' : service.named(name, before?._id) && 'TEAM_NAME_IN_USE';
    if (message) return new Instead(c.json({ errors: { name: { path: 'name', message } } }, 422));
    // Features that aren't named stay as they are.
    const features = new Set(before ? before.features : USUAL);
    // With CHAT and SSO on, an entry that disables SSO leaves CHAT. An entry without the flag
    // switches its feature off too, and one without an id is ignored.
    for (const { id, isEnabled } of form.features ?? []) {
      if (id && isEnabled) features.add(id);
      else if (id) features.delete(id);
    }
    const allowHololens = form.allowHololens ?? before?.allowHololens;
    const team = service.save({ ...before, name, allowHololens, features: [...features] });
    // Needs the id that `save` may just have drawn, and has to come before the listing, which
    // reads the members anew.
    service.setMembers(team._id, form);
    return service.asListed(team);
  };

  route('POST /api/teams/', { who: administrator, body: TEAM, work: 20 }, (c, { body }) => save(c, body));

  // The form may come bare or wrapped in `team`, and the wrapped one wins. `known` looks the team
  // up before anything is saved, so an unknown id can't create one.
  route(
    'PUT /api/teams/:id',
    { who: administrator, body: { ...TEAM, team: TEAM }, work: 20 },
    (c, { body: { team, ...record } }) => save(c, team ?? record, known(c.req.param('id'))),
  );

  route('DELETE /api/teams/:id', (c) => {
    administrator(c, platform);
    service.remove(known(c.req.param('id')));
  });
};

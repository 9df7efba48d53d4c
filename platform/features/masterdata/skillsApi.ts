import { randomUUID } from 'node:crypto';

import type { Skill } from '../../../src/protocol/skills.ts';
import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { fieldsOf } from '../../core/fieldsOf.ts';
import { administrator, found, signedIn } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { openSkills } from './tables.ts';

const SKILL = {
  name: 'text',
  color: 'text',
  translations: [{ lang: 'text', name: 'text' }],
  multipleValuesAllowed: 'flag',
  isGlobal: 'flag',
  team: ['text'],
} as const;

/** The priority of a skill. Clients send it as it was typed. */
function priorityOf(sent: unknown): number {
  const { priority } = fieldsOf(sent);
  demand(/^\d{1,3}$/.test(String(priority)));
  return Number(priority);
}

function checkedSkill(sent: Shaped<typeof SKILL>): Omit<Skill, '_id'> {
  const { name, color, translations, multipleValuesAllowed, isGlobal, team } = sent;
  demand(color && /^[\da-f]{6}$/i.test(color));
  demand(isGlobal === true || name);
  return {
    name: name ?? '',
    color,
    translations: (translations ?? []).map(({ lang, name }) => ({ lang: lang ?? '', name: name ?? '' })),
    multipleValuesAllowed: multipleValuesAllowed === true,
    isGlobal: isGlobal === true,
    team: isGlobal ? [] : (team ?? []),
    priority: priorityOf(sent),
  };
}

export const skills: ApiFamily = (route, platform) => {
  const { records } = platform;
  const table = openSkills(records);

  route('GET /api/customField/', (c) => {
    signedIn(c, platform);
    return table.all();
  });

  route('GET /api/customField/team/:team', (c) => {
    signedIn(c, platform);
    const id = c.req.param('team');
    return table.all().filter(({ isGlobal, team = [] }) => isGlobal || team.includes(id));
  });

  route('POST /api/customField/', { who: administrator, body: SKILL }, (_, { body }) =>
    table.save({ _id: randomUUID(), ...checkedSkill(body) }),
  );

  route('PUT /api/customField/:id', { who: administrator, body: SKILL }, (c, { body }) =>
    table.save({ ...found(table.get(c.req.param('id'))), ...checkedSkill(body) }),
  );

  route('DELETE /api/customField/:id', (c) => {
    administrator(c, platform);
    const { _id: id } = found(table.get(c.req.param('id')));
    records.together(() => {
      table.remove(id);
      for (const user of records.users.all()) {
        const customValues = user.customValues?.filter((value) => value.id !== id);
        if (customValues?.length !== user.customValues?.length) records.users.save({ ...user, customValues });
      }
    });
  });
};

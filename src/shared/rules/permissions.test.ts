import { expect, it } from 'vitest';

import type { Skill } from '../../protocol/conference.ts';
import { hasPermission } from './permissions.ts';

const role = (content: string): Skill => [{ type: 'role', content }];
const eve = { id: 'eve', roles: ['moderator'] };
const ann = { id: 'ann', roles: ['regular'] };

it.each<[string, Skill | undefined, { id: string; roles?: string[] }, boolean]>([
  ['a role that the other has', role('regular'), ann, true],
  ['a role that the other lacks', role('restricted'), ann, false],
  ['an id, whatever the roles', [{ type: 'id', content: 'ann' }], { ...ann, roles: [] }, true],
  ['"me" towards oneself', role('me'), eve, true],
  ['"me" towards another', role('me'), ann, false],
  ['the own role towards oneself', role('moderator'), eve, false],
  ['the own id towards oneself', [{ type: 'id', content: 'eve' }], eve, false],
  ['no skill', undefined, ann, false],
  ['somebody without a list of roles', [{ type: 'id', content: 'ann' }], { id: 'ann' }, false],
])('permission by %s', (_, kick, target, isAllowed) => {
  expect(hasPermission('kick', { ...eve, skills: { kick } }, target)).toBe(isAllowed);
});

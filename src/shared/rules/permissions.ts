import type { Participant, SkillName } from '../../protocol/conference.ts';

type Actor = Pick<Participant, 'id' | 'skills'>;
type Target = Pick<Participant, 'id'> & { roles?: string[] };

const skillOf = ({ skills }: Pick<Actor, 'skills'>, name: SkillName) =>
  Object.hasOwn(skills, name) ? skills[name] : undefined;

/** Whether the member has this skill at all, towards anybody. */
export const holdsSkill = (name: SkillName, actor: Pick<Actor, 'skills'>): boolean =>
  Boolean(skillOf(actor, name));

/**
 * Whether a member may use a skill on another in a conference. The screens offer actions by this rule, and the platform
 * enforces it.
 */
export function hasPermission(name: SkillName, actor: Actor, { id, roles }: Target): boolean {
  const skill = skillOf(actor, name);
  if (!Array.isArray(skill) || !roles) return false;
  return skill.some(({ type, content }) =>
    actor.id === id
      ? type === 'role' && content === 'me'
      : (type === 'id' && content === id) || roles.includes(content),
  );
}

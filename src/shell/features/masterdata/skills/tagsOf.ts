import type { Skill } from '../../../../protocol/skills.ts';
import type { CustomValue } from '../../../../protocol/user.ts';
import type { Tag } from '../../../../ui/Tags.tsx';

/** What somebody can do, in the colours of the skills. */
export const tagsOf = (
  { customValues }: { customValues?: CustomValue[] },
  skills: readonly Pick<Skill, '_id' | 'color'>[],
): Tag[] =>
  (customValues ?? []).flatMap(({ id, value }) => {
    const skill = skills.find(({ _id }) => String(_id) === String(id));
    return skill ? value.map((text) => ({ text, color: `#${skill.color}` })) : [];
  });

import type { Skill } from '../../../../protocol/skills.ts';
import type { CustomValue } from '../../../../protocol/user.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import type { Tag } from '../../../../ui/Tags.tsx';

/** What somebody can do, in the colours of the skills. An odd record takes no list of people down. */
export const tagsOf = (
  { customValues }: { customValues?: CustomValue[] },
  skills: readonly Pick<Skill, '_id' | 'color'>[],
): Tag[] =>
  [customValues ?? []].flat().flatMap((entry) => {
    const { id, value } = fieldsOf(entry);
    const skill = skills.find(({ _id }) => String(_id) === String(id));
    const texts = [value].flat().filter((text) => typeof text === 'string');
    return skill ? texts.map((text) => ({ text, color: `#${skill.color}` })) : [];
  });

import type { Skill } from '../../../../protocol/skills.ts';
import type { CustomValue } from '../../../../protocol/user.ts';
import type { Tag } from '../../../../ui/Tags.tsx';
import type { Shell } from '../../../core/shell.ts';
import { tagsOf } from './tagsOf.ts';

export interface Tagged {
  customValues?: CustomValue[];
  tags?: (Tag & { priority?: number })[];
}

/** People by team or letter. */
interface Group {
  user: Tagged[];
}

type Needs = Pick<Shell, 'http' | 'logger'>;

const isGroup = (entry: Tagged | Group): entry is Group => Object.hasOwn(entry, 'user');

/** Writes tags into the records, with the skills as they are now; `done` gets null where nobody knows them. */
async function makeTags<Entry>(
  { http, logger }: Needs,
  entries: Entry[],
  tag: (entry: Entry, skills: readonly Skill[]) => void,
  done: (entries: Entry[] | null) => void,
) {
  try {
    const skills = await http.call('GET /api/customField/');
    for (const entry of entries) tag(entry, skills);
  } catch (error) {
    logger.error('Skills: Could not load.', error);
    return done(null);
  }
  done(entries);
}

/** Tags what people can do: in a list of users, or of groups of them. */
export const createCustomTags = (needs: Needs) => ({
  makeTags: <Entry extends Tagged | Group>(entries: Entry[], done: (entries: Entry[] | null) => void) =>
    makeTags(
      needs,
      entries,
      (entry, skills) => {
        for (const user of isGroup(entry) ? entry.user : [entry as Tagged]) user.tags = tagsOf(user, skills);
      },
      done,
    ),
});

function byPriority(user: Tagged, skills: readonly Skill[]) {
  const tags = (user.customValues ?? []).flatMap((value) => {
    const skill = skills.find(({ _id }) => String(_id) === String(value.id));
    const priority = Number(skill?.priority ?? 0);
    return tagsOf({ customValues: [value] }, skills).map((tag) => ({ ...tag, priority }));
  });
  return tags.toSorted((one, other) => other.priority - one.priority);
}

/** The same for a flat list of users, whose most important tags come first. No list asks for it: all use the above. */
export const createCustomtags = (needs: Needs) => ({
  makeTags: <User extends Tagged>(users: User[], done: (users: User[] | null) => void) =>
    makeTags(
      needs,
      users,
      (user, skills) => {
        user.tags = byPriority(user, skills);
      },
      done,
    ),
});

import { isSame, merge } from '../../../shared/rules/versions.ts';

/**
 * `mine` with what others have changed since `before`, for drafts with fields that say something only together. The first
 * of a group is what its others depend on: where two people have left that differently, the whole group follows the one who
 * has changed it, and `mine` where both have.
 */
export const joinGroups =
  <Draft extends object>(...groups: [keyof Draft, ...(keyof Draft)[]][]) =>
  (before: Draft, mine: Draft, theirs: Draft): Draft => {
    const joined = merge(before, mine, theirs);
    for (const group of groups) {
      if (isSame(mine[group[0]], theirs[group[0]])) continue;
      const isMine = group.some((name) => !isSame(mine[name], before[name]));
      for (const name of group) joined[name] = (isMine ? mine : theirs)[name];
    }
    return joined;
  };

import type { StoredUser } from '../../core/records.ts';

/** Whether somebody may read a file; nothing when the file is none of this rule's. */
type Rule = (file: string, user: StoredUser) => boolean | undefined;

/** A file is open to everybody who is signed in, unless a feature keeps it for some. */
export function createFileAccess() {
  const rules: Rule[] = [];
  const answers = (file: string, user: StoredUser) => rules.flatMap((rule) => rule(file, user) ?? []);
  return {
    restrict: (rule: Rule) => void rules.push(rule),
    /** A file that a feature keeps goes by that feature's rules only. */
    isKept: (file: string, user: StoredUser) => answers(file, user).length > 0,
    mayRead(file: string, user: StoredUser) {
      const given = answers(file, user);
      return given.length === 0 || given.includes(true);
    },
  };
}

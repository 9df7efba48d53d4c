/** Without a list, or with an empty one, everybody passes; with a rule that is no list at all, nobody does. */
export function admits(list: string[] | null | undefined, test: (entry: string) => boolean): boolean {
  if (!list) return true;
  return Array.isArray(list) && (list.length === 0 || list.some(test));
}

export const isNamed = (name: string | undefined) => (entry: string) =>
  entry.toUpperCase() === name?.toUpperCase();

/** Whether somebody has one of the roles that a feature is for; administrator's rights count as that role. */
export const admitsRole = (
  roles: string[] | null | undefined,
  { role, hasAdminPrivileges = false }: { role?: string; hasAdminPrivileges?: boolean },
): boolean =>
  admits(roles, (entry) => isNamed(role)(entry) || (hasAdminPrivileges && isNamed('admin')(entry)));

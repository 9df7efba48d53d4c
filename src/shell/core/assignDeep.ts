/** Lays each member of `source` over the target's member of that key, field by field and in place. Adds no key. */
export const assignDeep = <Member extends object>(
  target: Record<string, Member>,
  source: Record<string, object | undefined>,
): Record<string, Member> =>
  Object.fromEntries(
    Object.entries(target).map(([key, member]) => [key, Object.assign(member, source[key])]),
  );

/** The first character of each word, as it is written; of the first three, which a small circle has room for. */
export const getInitials = (name: string): string =>
  name
    .split(' ')
    .flatMap(([first]) => first ?? [])
    .slice(0, 3)
    .join('');

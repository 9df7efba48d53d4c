const MOST = 10;

/** The number that was just used stands first, and once. */
export const withRecent = (numbers: string[], used: string): string[] =>
  [used, ...numbers.filter((number) => number !== used)].slice(0, MOST);

/** Numbers that go on as the typed digits begin; one that is complete needs no help. */
export const suggestionsFor = (numbers: string[], typed: string): string[] =>
  typed ? numbers.filter((number) => number.startsWith(typed) && number !== typed) : [];

import { compareNames } from '../../../shared/rules/compareNames.ts';

export const byName = (a: { name?: string }, b: { name?: string }): number =>
  compareNames(a.name ?? '', b.name ?? '');

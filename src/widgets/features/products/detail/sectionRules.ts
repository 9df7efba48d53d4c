import type { CadModelFile } from '../../../../protocol/cadModels.ts';
import type { Section } from '../../../../protocol/products.ts';

/** `description` is the section's in the reader's language. Links count also where their feature isn't offered. */
export const isEmptySection = (
  { instructions, models, files, linkButtons }: Section,
  description: string,
): boolean => !description && [instructions, models, files, linkButtons].every(({ length }) => length === 0);

/** The section's models that can be viewed, in the order of `known`. */
export const viewableModels = ({ models }: Section, known: CadModelFile[]): CadModelFile[] =>
  known.filter(({ _id, metadata }) => metadata.status && models.includes(_id));

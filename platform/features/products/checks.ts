/*
 * Turns the product and category bodies that a client sends into complete records, and ends the
 * request through `demand` where something essential is missing. The shape constants also type the
 * parameters through `Shaped`, whose fields may be absent, so the checking functions fill missing
 * lists, labels and links with empty values. Whether a named category or instruction exists isn't
 * asked here.
 */
import type { WrittenCategory, WrittenProduct, WrittenSection } from '../../../src/protocol/products.ts';
import { areUnique, checkedFile, checkedText, demand, FILE } from '../../core/checks.ts';
import type { Shaped } from '../../core/shape.ts';

const SECTION = {
  id: 'text',
  name: {},
  description: {},
  files: [FILE],
  instructions: ['text'],
  models: ['text'],
  linkButtons: [{ label: 'text', url: 'text' }],
} as const;

export const PRODUCT = {
  avatar: FILE,
  name: {},
  description: {},
  detailedDescription: {},
  sections: [SECTION],
  categories: ['text'],
} as const;

export const CATEGORY = { avatar: FILE, name: {}, parentCategory: 'text' } as const;

/**
 * Keeps the order of first appearance: ['a', 'b', 'a'] becomes ['a', 'b']. A missing list gives an
 * empty one, since a Set made from null or undefined has no members.
 */
const distinct = (ids?: string[] | null) => [...new Set(ids)];

/** A title in at least one language. */
function checkedName(sent: unknown) {
  const name = checkedText(sent);
  // An empty string counts as no title, so { en: '' } is refused.
  demand(Object.values(name).some(Boolean));
  return name;
}

function checkedSection(sent: Shaped<typeof SECTION>): WrittenSection {
  demand(sent.id);
  return {
    id: sent.id,
    name: checkedText(sent.name),
    description: checkedText(sent.description),
    files: (sent.files ?? []).map(checkedFile),
    instructions: distinct(sent.instructions),
    models: distinct(sent.models),
    linkButtons: (sent.linkButtons ?? []).map(({ label, url }) => ({ label: label ?? '', url: url ?? '' })),
  };
}

export function checkedProduct(sent?: Shaped<typeof PRODUCT> | null): WrittenProduct {
  demand(sent);
  const sections = (sent.sections ?? []).map(checkedSection);
  // Links find a section by its id within the product, so two sections with one id couldn't be
  // told apart.
  demand(areUnique(sections.map(({ id }) => id)));
  return {
    avatar: sent.avatar ? checkedFile(sent.avatar) : null,
    name: checkedName(sent.name),
    description: checkedText(sent.description),
    detailedDescription: checkedText(sent.detailedDescription),
    sections,
    categories: distinct(sent.categories),
  };
}

export function checkedCategory(sent?: Shaped<typeof CATEGORY> | null): WrittenCategory {
  demand(sent);
  return {
    avatar: sent.avatar ? checkedFile(sent.avatar) : null,
    name: checkedName(sent.name),
    parentCategory: sent.parentCategory ?? null,
  };
}

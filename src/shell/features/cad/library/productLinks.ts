import type { LanguageMap, Product, ProductReference } from '../../../../protocol/products.ts';
import { hasWords } from './rules.ts';

export type Linkable = Pick<Product, '_id' | 'name'> & { sections: { id: string; name: LanguageMap }[] };

type References = readonly ProductReference[];

export const nameIn = (language: string, { name }: { name?: LanguageMap }) =>
  name?.[language] || name?.en || '';

export const byName = <Named extends { name?: LanguageMap }>(list: readonly Named[], language: string) =>
  list.toSorted((one, other) =>
    nameIn(language, one).toLowerCase().localeCompare(nameIn(language, other).toLowerCase()),
  );

/** Each word may stand in the name of any language. */
export const searchProducts = (products: readonly Linkable[], search: string) =>
  products.filter(({ name }) => search === '' || hasWords(Object.values(name ?? {}).map(String), search));

export const linkedSections = (references: References, { _id }: Linkable) =>
  references.find(({ id }) => id === _id)?.sections ?? [];

export const isWhollyLinked = (references: References, product: Linkable) =>
  product.sections.length > 0 &&
  product.sections.every(({ id }) => linkedSections(references, product).includes(id));

function withSections(references: References, { _id: id }: Linkable, sections: string[]) {
  const place = references.findIndex((entry) => entry.id === id);
  return place < 0 ? [...references, { id, sections }] : references.with(place, { id, sections });
}

export const toggleProduct = (references: References, product: Linkable) =>
  isWhollyLinked(references, product)
    ? references.filter(({ id }) => id !== product._id)
    : withSections(
        references,
        product,
        product.sections.map(({ id }) => id),
      );

export function toggleSection(references: References, product: Linkable, section: string) {
  const linked = linkedSections(references, product);
  return withSections(
    references,
    product,
    linked.includes(section) ? linked.filter((id) => id !== section) : [...linked, section],
  );
}

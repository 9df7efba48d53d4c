import type { Category, ProductReference, WrittenProduct } from '../../../src/protocol/products.ts';
import type { Records } from '../../core/records.ts';

export interface StoredProduct extends WrittenProduct {
  _id: string;
}

/** The two lists of a section that link something. */
export type LinkList = 'instructions' | 'models';

export const openProducts = (records: Records) => records.table<StoredProduct>('products');

export const openCategories = (records: Records) => records.table<Category>('productCategories');

/** The sections are the truth; an item's `productReferences` are written from them. */
export const referencesTo = (id: string, list: LinkList, products: StoredProduct[]): ProductReference[] =>
  products
    .map(({ _id, sections }) => ({
      id: _id,
      sections: sections.filter((section) => section[list].includes(id)).map((section) => section.id),
    }))
    .filter(({ sections }) => sections.length > 0);

import type { ProductReference, WrittenProduct } from '../../../src/protocol/products.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { forbidden, hasFeature, notFound } from '../../core/request.ts';
import { createModels } from '../cad/models.ts';
import { createInstructions } from '../instructions/instructions.ts';
import { openProducts, referencesTo, type LinkList, type StoredProduct } from './table.ts';

interface Linkable {
  /** Undefined for an item that doesn't exist. */
  maySee(id: string, user: StoredUser): boolean | undefined;
  setReferences(id: string, references: ProductReference[]): void;
}

const LISTS: LinkList[] = ['instructions', 'models'];

const linkedBy = (product: WrittenProduct | undefined, list: LinkList) =>
  product?.sections.flatMap((section) => section[list]) ?? [];

/** Keeps the sections' lists and the `productReferences` of instructions and models in agreement. */
export function createLinks({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const products = openProducts(records);
  const instructions = service(createInstructions);
  const models = service(createModels);

  const linkables: Record<LinkList, Linkable> = {
    instructions: {
      maySee(id, user) {
        const head = instructions.head(id);
        return head && instructions.mayRead(head, user);
      },
      setReferences: instructions.setProductReferences,
    },
    models: {
      maySee: (id, user) => models.get(id) && models.maySee(id, user),
      setReferences: models.setReferences,
    },
  };

  /** A link opens an item to all who see products, so nobody links what they can't see themselves. */
  function mayLink(list: LinkList, id: string, user: StoredUser): boolean {
    const maySee = linkables[list].maySee(id, user);
    if (maySee === false) throw forbidden();
    return maySee === true;
  }

  function mirror(list: LinkList, ids: string[]) {
    const all = ids.length > 0 ? products.all() : [];
    for (const id of new Set(ids)) linkables[list].setReferences(id, referencesTo(id, list, all));
  }

  function relink(list: LinkList, id: string, references: ProductReference[]) {
    for (const product of products.all()) {
      const wanted = references.flatMap((entry) => (entry.id === product._id ? entry.sections : []));
      const wrong = product.sections.filter(
        (section) => section[list].includes(id) !== wanted.includes(section.id),
      );
      for (const section of wrong) {
        section[list] = wanted.includes(section.id)
          ? [...section[list], id]
          : section[list].filter((one) => one !== id);
      }
      if (wrong.length > 0) products.save(product);
    }
    mirror(list, [id]);
  }

  const seesProducts = (user: StoredUser) => hasFeature(records, user, 'PRODUCTS');
  instructions.openTo(({ productReferences }, user) => productReferences.length > 0 && seesProducts(user));
  instructions.on('deleted', (id) => relink('instructions', id, []));
  models.openLinkedTo((_, user) => seesProducts(user));
  models.onRemoved((id) => relink('models', id, []));

  return {
    /** The product without links to records that were deleted while it was edited. */
    checked: (product: StoredProduct, user: StoredUser): StoredProduct => ({
      ...product,
      sections: product.sections.map((section) => ({
        ...section,
        instructions: section.instructions.filter((id) => mayLink('instructions', id, user)),
        models: section.models.filter((id) => mayLink('models', id, user)),
      })),
    }),
    /** Has to be called after a product was stored or deleted. */
    follow(before?: StoredProduct, after?: StoredProduct) {
      for (const list of LISTS) mirror(list, [...linkedBy(before, list), ...linkedBy(after, list)]);
    },
    /** Replaces all links of one item. Products and sections that are gone are passed over. */
    setReferences(list: LinkList, id: string, references: ProductReference[], user: StoredUser) {
      if (!mayLink(list, id, user)) throw notFound();
      records.together(() => relink(list, id, references));
    },
  };
}

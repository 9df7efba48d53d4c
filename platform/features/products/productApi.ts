/*
 * Serves the products of the catalogue over HTTP: reading asks for PRODUCTS, writing for
 * PRODUCTS_CARE. Creating and updating both end in `store`, which checks files and links before it
 * saves anything and then answers in the form that readers get. A stored product holds the ids of
 * its categories and instructions; `readForm` looks them up on each read, so a renamed category
 * shows without a change to the product.
 */
import { randomUUID } from 'node:crypto';

import type { Context } from 'hono';

import type { Product, WrittenProduct } from '../../../src/protocol/products.ts';
import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import type { StoredUser } from '../../core/records.ts';
import { entitled, found } from '../../core/request.ts';
import { demandVersion, nameVersion } from '../../core/versions.ts';
import { createInstructions } from '../instructions/instructions.ts';
import { checkedProduct, PRODUCT } from './checks.ts';
import { createLinks } from './links.ts';
import { createProductFiles } from './productFiles.ts';
import { openCategories, openProducts, type StoredProduct } from './table.ts';

const LISTING = { work: 10 };
/** Rich texts in twenty languages. */
const WRITING = { work: 5, largestBody: 10 * 1024 * 1024 };

export const productApi: ApiFamily = (route, platform) => {
  const { records, service, settings } = platform;
  const products = openProducts(records);
  const categories = openCategories(records);
  const instructions = service(createInstructions);
  const links = service(createLinks);
  const files = service(createProductFiles);

  // An empty list makes `flatMap` in `readForm` drop an id whose instruction is gone.
  function linkedInstruction(id: string) {
    const head = instructions.head(id);
    return head ? instructions.outline(head) : [];
  }

  const caretaker = (c: Context) => entitled(c, platform, 'PRODUCTS_CARE');

  const readForm = (product: StoredProduct): Product => ({
    ...product,
    sections: product.sections.map((section) => ({
      ...section,
      instructions: section.instructions.flatMap(linkedInstruction),
    })),
    categories: product.categories.flatMap((id) => categories.get(id) ?? []),
  });

  function store(written: WrittenProduct, user: StoredUser, before?: StoredProduct): Product {
    files.check(written, user, before);
    // Ids of unknown categories are dropped without an error, so a category deleted during editing
    // doesn't block the save.
    const known = written.categories.filter((id) => categories.get(id));
    const product = links.checked({ ...written, _id: before?._id ?? randomUUID(), categories: known }, user);
    // The argument is evaluated first, so the product is already stored when `follow` reads the
    // table to renew the references.
    records.together(() => links.follow(before, products.save(product)));
    files.follow(product, before);
    return readForm(product);
  }

  route('GET /api/product/get/config', (c) => {
    entitled(c, platform, 'PRODUCTS');
    return { showAllProducts: settings.showAllProducts ?? true };
  });

  route('GET /api/product', LISTING, (c) => {
    entitled(c, platform, 'PRODUCTS');
    // Without any category asked for, `every` is true for each product and the full list is
    // returned.
    const wanted = c.req.queries('categories') ?? [];
    return products
      .all()
      .filter((product) => wanted.every((id) => product.categories.includes(id)))
      .map(readForm);
  });

  route('GET /api/product/:id', (c) => {
    entitled(c, platform, 'PRODUCTS');
    return readForm(nameVersion(c, found(products.get(c.req.param('id')))));
  });

  route(
    'POST /api/product',
    { who: caretaker, body: { product: PRODUCT }, ...WRITING },
    (_, { user, body: { product } }) => store(checkedProduct(product), user),
  );

  route(
    'PUT /api/product/:id',
    { who: caretaker, body: { product: PRODUCT }, ...WRITING },
    (c, { user, body: { product } }) => {
      const before = found(products.get(c.req.param('id')));
      // Ends the request when the product has changed since the client read it, so that nobody
      // overwrites another's edit unseen.
      demandVersion(c, before);
      return store(checkedProduct(product), user, before);
    },
  );

  route('DELETE /api/product/:id', LISTING, async (c) => {
    caretaker(c);
    const product = found(products.get(c.req.param('id')));
    records.together(() => {
      products.remove(product._id);
      // Comes after the removal, since the references are rebuilt from the products that are left.
      links.follow(product);
    });
    // Run before the removal, this would find the product still naming its files and keep them.
    await files.removeFilesOf([product]);
  });

  route(
    'POST /api/product/references',
    {
      who: caretaker,
      body: {
        id: 'text',
        type: 'text',
        references: [{ id: 'text', sections: ['text'] }],
      },
      ...LISTING,
    },
    (_, { user, body: { id, type, references } }) => {
      // An empty list passes and removes all links of the item; a missing one is refused.
      demand(id && references && (type === 'instruction' || type === 'model'));
      const entries = references.map((entry) => {
        demand(entry.id && entry.sections);
        return { id: entry.id, sections: entry.sections };
      });
      // The plural is the name of the list in a section: 'model' becomes 'models'.
      links.setReferences(`${type}s`, id, entries, user);
    },
  );
};

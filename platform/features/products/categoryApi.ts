/*
 * Serves the tree of product categories and keeps the products in step with it. Each category
 * knows its parent, and products name their categories together with the ancestors of these. So
 * moving or deleting a category also rewrites the products in it, in one go with the category.
 * Reading needs one right and writing another, and both writing routes for a category's content
 * end in `store`.
 */
import { randomUUID } from 'node:crypto';

import type { Context } from 'hono';

import type { Category } from '../../../src/protocol/products.ts';
import type { ApiFamily } from '../../core/api.ts';
import { entitled, found, refuse } from '../../core/request.ts';
import { demandVersion, nameVersion } from '../../core/versions.ts';
import { CATEGORY, checkedCategory } from './checks.ts';
import { createProductFiles } from './productFiles.ts';
import { openCategories, openProducts } from './table.ts';

/**
 * Goes to the routes that write, since their handlers run through the products.
 */
const SWEEPING = { work: 10 };

export const categoryApi: ApiFamily = (route, platform) => {
  const { records, service } = platform;
  const categories = openCategories(records);
  const products = openProducts(records);
  const files = service(createProductFiles);

  // Gives direct children; null stands for the top of the tree.
  const childrenOf = (id: string | null) =>
    categories.all().filter(({ parentCategory }) => parentCategory === id);

  /** The category's id and those above it. Stored parents that form a circle end it. */
  function withAncestors(id: string | null): string[] {
    const ids = new Set<string>();
    // The id itself comes first, then its parent and so on upwards, an order on which `store`
    // relies. If a and b name each other as parent, a gives [a, b] and stops.
    for (let next = id; next !== null && !ids.has(next); next = categories.get(next)?.parentCategory ?? null)
      ids.add(next);
    return [...ids];
  }

  function changeProductsOf(id: string, change: (ids: string[]) => string[]) {
    for (const product of products.all()) {
      if (product.categories.includes(id))
        products.save({ ...product, categories: change(product.categories) });
    }
  }

  function store(category: Category): Category {
    const { _id, parentCategory } = category;
    const isKnown = parentCategory === null || categories.get(parentCategory);
    // The parent must exist and must not lie below the category. If a is above b and a shall move
    // under b, the line from b is [b, a]; it holds a, so the move is refused. A category as its
    // own parent fails the same way.
    if (!isKnown || withAncestors(parentCategory).includes(_id)) refuse('InvalidParent');
    // Read before saving, as the old parent is lost afterwards. A new category has no former
    // ancestors.
    const former = withAncestors(_id).slice(1);
    records.together(() => {
      // Must come before the products, whose new ancestors are read from the saved tree. If c
      // moves from a to b, a product with [c, a] loses a and becomes [c, b]. If it is also in d
      // below a, it gets a back through d.
      categories.save(category);
      // Products move along: of the former ancestors they keep those that another of their categories has.
      changeProductsOf(_id, (ids) => [
        ...new Set(ids.filter((id) => !former.includes(id)).flatMap(withAncestors)),
      ]);
    });
    return category;
  }

  const caretaker = (c: Context) => entitled(c, platform, 'PRODUCTS_CARE');

  route('GET /api/productCategory', (c, { query }) => {
    entitled(c, platform, 'PRODUCTS');
    return query.all === 'true' ? categories.all() : childrenOf(null);
  });

  route('GET /api/productCategory/:id', (c) => {
    entitled(c, platform, 'PRODUCTS');
    return nameVersion(c, found(categories.get(c.req.param('id'))));
  });

  route('GET /api/productCategory/:id/subtree', (c, { query }) => {
    entitled(c, platform, 'PRODUCTS');
    // Just one level is offered: depth 0 stands for the direct children.
    if (query.depth !== '0') refuse('InvalidQuery');
    return childrenOf(found(categories.get(c.req.param('id')))._id);
  });

  route(
    'POST /api/productCategory',
    { who: caretaker, body: { category: CATEGORY }, ...SWEEPING },
    (_, { user, body }) => {
      const written = checkedCategory(body.category);
      files.check(written, user);
      return store({ _id: randomUUID(), ...written });
    },
  );

  route(
    'PUT /api/productCategory/:id',
    { who: caretaker, body: { category: CATEGORY }, ...SWEEPING },
    (c, { user, body }) => {
      const written = checkedCategory(body.category);
      const before = found(categories.get(c.req.param('id')));
      demandVersion(c, before);
      files.check(written, user, before);
      return store({ _id: before._id, ...written });
    },
  );

  route('DELETE /api/productCategory/:id', SWEEPING, async (c) => {
    caretaker(c);
    const top = found(categories.get(c.req.param('id')));
    // Collected before anything is removed, because the way up to the top category runs through
    // the stored parents.
    const gone = categories.all().filter(({ _id }) => withAncestors(_id).includes(top._id));
    records.together(() => {
      for (const { _id } of gone) categories.remove(_id);
      // Runs after the removal, so the lookup drops the whole branch at once. Searching by the top
      // category is enough as long as products in its subcategories name it too.
      changeProductsOf(top._id, (ids) => ids.filter((id) => categories.get(id)));
    });
    // Comes last, when no stored category of the branch is left that could point to a removed
    // file.
    await files.removeFilesOf(gone);
  });
};

/*
 * Wraps the REST calls of the catalogue and its editors in named methods. Answers that hold
 * products, categories, models or instructions pass through a reader before the caller sees them,
 * so gaps in stored records are filled in one place. The create, update and delete calls hand on
 * their answer as it comes. Failures aren't caught here; they reach the caller as rejected
 * promises.
 */
import type { SavedWork } from '../../../protocol/bridge.ts';
import type { CadModelFile } from '../../../protocol/cadModels.ts';
import type { Category, WrittenCategory, WrittenProduct } from '../../../protocol/products.ts';
import { listIn } from '../../../shared/checks/listIn.ts';
import { deleteReplaced } from '../../../shared/requests/replacedFile.ts';
import type { Widgets } from '../../app/widgets.ts';
import { readCategory, readInstruction, readProduct } from './records.ts';

/**
 * Turns a reader of one entry into a reader of a whole answer. It is curried so that the result
 * can be given straight to `then`.
 */
const readList =
  <Entry>(read: (entry: Entry) => Entry) =>
  (answer: Entry[]): Entry[] =>
    listIn(answer).map(read);

const readProducts = readList(readProduct);
const readCategories = readList(readCategory);
/**
 * Keeps every field of the model and replaces only a null or missing `metadata`, so that
 * `model.metadata.thumbnail` can be read without a check.
 */
const readModels = readList<CadModelFile>((model) => ({ ...model, metadata: model.metadata ?? {} }));

/** Every call of the catalogue and its editors. Records come with all their maps and lists. */
export function createProductServer({ restClient }: Pick<Widgets, 'restClient'>) {
  // Taken off the client, so `call` has to work without `this`.
  const { call } = restClient;
  return {
    getConfig: () => call('GET /api/product/get/config'),

    /** The products of a category path, or all products for the empty path. */
    getProducts: (path: Category[]) =>
      call('GET /api/product', { query: { categories: new Set(path.map(({ _id }) => _id)) } }).then(
        readProducts,
      ),
    getProduct: (id: string) => call('GET /api/product/:id', { id, isCompared: true }).then(readProduct),
    // `work` travels beside the body and isn't part of the product that is written.
    createProduct: (product: WrittenProduct, work: SavedWork) =>
      call('POST /api/product', { body: { product }, work }),
    updateProduct: (id: string, product: WrittenProduct, work: SavedWork) =>
      call('PUT /api/product/:id', { id, body: { product }, work, isCompared: true }),
    deleteProduct: (id: string) => call('DELETE /api/product/:id', { id }),

    /** The direct children of a category; without one the top level. */
    getCategories: (id?: string) =>
      (id === undefined
        ? call('GET /api/productCategory')
        : call('GET /api/productCategory/:id/subtree', { id, query: { depth: 0 } })
      ).then(readCategories),
    // Uses the same address as the top level in `getCategories`; only the `all` query tells the
    // two requests apart.
    getAllCategories: () => call('GET /api/productCategory', { query: { all: true } }).then(readCategories),
    getCategory: (id: string) =>
      call('GET /api/productCategory/:id', { id, isCompared: true }).then(readCategory),
    createCategory: (category: WrittenCategory, work: SavedWork) =>
      call('POST /api/productCategory', { body: { category }, work }),
    updateCategory: (id: string, category: WrittenCategory, work: SavedWork) =>
      call('PUT /api/productCategory/:id', { id, body: { category }, work, isCompared: true }),
    deleteCategory: (id: string) => call('DELETE /api/productCategory/:id', { id }),

    /** Loads all models, also those that can't be viewed yet. */
    getModels: () => call('GET /api/cadModels/productModels/').then(readModels),
    getInstructions: () => call('GET /api/instructions/').then(readList(readInstruction)),
    deleteFile: (id: string) => call('DELETE /api/files/:id', { id }),
    // Inside the arrow function the name means the imported function, because an object's key
    // isn't in scope there. So this doesn't call itself.
    deleteReplaced: (id: string) => deleteReplaced(restClient, id, 'productId'),
  };
}

import type { CadModelFile, CadQuality } from '../../../../protocol/cadModels.ts';
import type { Category, Product, ProductConfig } from '../../../../protocol/products.ts';
import { slice } from '../../../app/store/slice.ts';
import { changePath } from '../categoryPath.ts';

export interface Catalog {
  /** The products of the level that was loaded last. */
  products: Product[];
  categories: Category[];
  /** The path of that level; missing before the first. */
  loadedFilters?: Category[];
  allCategories: Category[];
  models: CadModelFile[];
  /** The category path, from the top level down. */
  filters: Category[];
  searchText: string;
  config: ProductConfig;
  /** The products of the top level, when it was loaded last. */
  allProducts: Product[];
  allProductsChecked: boolean;
  isRequestingAllCategories?: boolean;
  requestingDeleteProduct?: boolean;
  requestingDeleteCategory?: boolean;
  /** The answer to the last deletion, when it succeeded. */
  response?: unknown;
  error?: unknown;
}

type Level = Pick<Catalog, 'config' | 'products' | 'categories' | 'models'> & { isRoot: boolean };
type Deleted = { response: unknown; id: string };
type Failure = { error: unknown };

const initial: Catalog = {
  products: [],
  categories: [],
  allCategories: [],
  models: [],
  filters: [],
  searchText: '',
  config: { showAllProducts: true },
  allProducts: [],
  allProductsChecked: false,
};

const NO_OUTCOME = { response: undefined, error: undefined };

const without = <Entry extends { _id: string }>(list: Entry[], id: string) =>
  list.filter(({ _id }) => _id !== id);

export const catalogSlice = slice('product.catalog', initial, {
  'CATALOG/REQUEST_CATEGORIES_AND_PRODUCTS': (state) => state,
  'CATALOG/RESPONSE_CATEGORIES_AND_PRODUCTS'(state, answer: Level | Failure) {
    // The old tiles stay, so the breadcrumbs return to them.
    if ('error' in answer)
      return { ...state, error: answer.error, filters: state.loadedFilters ?? state.filters };
    const { isRoot, ...level } = answer;
    const allProducts = isRoot ? level.products : state.allProducts;
    return { ...state, ...level, allProducts, loadedFilters: state.filters };
  },

  'CATALOG/REQUEST_CATEGORIES_FROM_TREE': (state) => ({ ...state, isRequestingAllCategories: true }),
  'CATALOG/RESPONSE_CATEGORIES_FROM_TREE': (state, answer: Pick<Catalog, 'allCategories'> | Failure) => ({
    ...state,
    ...answer,
    isRequestingAllCategories: false,
  }),

  'CATALOG/REQUEST_DELETE_PRODUCT': (state) => ({ ...state, ...NO_OUTCOME, requestingDeleteProduct: true }),
  'CATALOG/RESPONSE_DELETE_PRODUCT': (state, answer: Deleted | Failure) => ({
    ...state,
    ...('error' in answer
      ? answer
      : {
          response: answer.response,
          products: without(state.products, answer.id),
          allProducts: without(state.allProducts, answer.id),
        }),
    requestingDeleteProduct: false,
  }),
  'CATALOG/REQUEST_DELETE_CATEGORY': (state) => ({ ...state, ...NO_OUTCOME, requestingDeleteCategory: true }),
  'CATALOG/RESPONSE_DELETE_CATEGORY': (state, answer: Deleted | Failure) => ({
    ...state,
    ...('error' in answer
      ? answer
      : { response: answer.response, categories: without(state.categories, answer.id) }),
    requestingDeleteCategory: false,
  }),

  'CATALOG/CHANGE_FILTERS': (state, to: Category[] | Category | null) => ({
    ...state,
    filters: changePath(state.filters, to),
  }),
  'CATALOG/CHANGE_SEARCHTEXT': (state, searchText: string) => ({ ...state, searchText }),
  'CATALOG/CHANGE_ALL_PRODUCTS': (state) => ({ ...state, allProductsChecked: !state.allProductsChecked }),

  'CATALOG/OPEN_CAD_VIEWER': (state, _request: { modelID: string; qualitySetting: CadQuality }) => state,
  'CATALOG/SHARE_FILE_IN_CONFERENCE': (state, _request: { fileID: string; fileType: string }) => state,
});

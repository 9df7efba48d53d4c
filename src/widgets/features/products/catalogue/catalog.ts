import type { CadQuality } from '../../../../protocol/cadModels.ts';
import type { Category } from '../../../../protocol/products.ts';
import { events } from '../../../../shared/events.ts';
import { statusOf } from '../../../../shared/requests/RequestError.ts';
import { endRecord } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { isSamePath, pathTo } from '../categoryPath.ts';
import { createProductServer } from '../productServer.ts';
import { catalogSlice, type Catalog } from './catalogSlice.ts';

type Needs = Pick<
  Widgets,
  'bookmarks' | 'createLogger' | 'keptWork' | 'restClient' | 'service' | 'shellBridge' | 'widgetsStore'
>;

type Search = Pick<Catalog, 'searchText' | 'allProductsChecked'>;

const { action } = catalogSlice;

/** Browses the categories level by level, deletes, and hands models and files to the shell. */
export function createCatalog(needs: Needs) {
  const { bookmarks, createLogger, service, shellBridge, widgetsStore } = needs;
  const { dispatch, getState } = widgetsStore;
  const server = service(createProductServer);
  const logger = createLogger('Store/Products/Catalog/Actions');
  const failures = events<{ level: void; gone: void }>();
  const current = () => catalogSlice.of(getState());
  let latestLevel = 0;
  let latestTree = 0;

  function failed(error: unknown) {
    logger.error(error);
    return { error };
  }

  /** Every change of the path asks anew, so the latest answer is the path's. */
  async function requestCategoriesAndProducts(): Promise<void> {
    const asked = ++latestLevel;
    dispatch(action('CATALOG/REQUEST_CATEGORIES_AND_PRODUCTS'));
    const { filters, loadedFilters } = current();
    const answer = await Promise.all([
      server.getConfig(),
      server.getProducts(filters),
      server.getCategories(filters.at(-1)?._id),
      server.getModels(),
    ]).then(
      ([config, products, categories, models]) => ({
        config: { showAllProducts: config?.showAllProducts !== false },
        products,
        categories,
        models,
        isRoot: filters.length === 0,
      }),
      failed,
    );
    if (asked !== latestLevel) return;
    dispatch(action('CATALOG/RESPONSE_CATEGORIES_AND_PRODUCTS', answer));
    if (!('error' in answer)) return;
    if (filters.length === 0 || statusOf(answer.error) !== 404) {
      // What is there already stays.
      if (!loadedFilters || !isSamePath(filters, loadedFilters)) failures.send('level');
      return;
    }
    // A colleague has deleted the category, and perhaps those above it.
    failures.send('gone');
    dispatch(action('CATALOG/CHANGE_FILTERS', filters.slice(0, -1)));
    void requestCategoriesAndProducts();
  }

  /** Resolves with whether the record is gone. */
  async function requestDelete(kind: 'PRODUCT' | 'CATEGORY', id: string): Promise<boolean> {
    dispatch(action(`CATALOG/REQUEST_DELETE_${kind}`));
    const remove = () => (kind === 'PRODUCT' ? server.deleteProduct(id) : server.deleteCategory(id));
    const answer = await endRecord(needs, `${kind.toLowerCase()} ${id}`, remove).then(
      () => ({ response: {}, id }),
      failed,
    );
    dispatch(action(`CATALOG/RESPONSE_DELETE_${kind}`, answer));
    return 'response' in answer;
  }

  /** Resolves with false when the tree could not be had. */
  async function requestCategoriesFromTree(): Promise<boolean> {
    const asked = ++latestTree;
    dispatch(action('CATALOG/REQUEST_CATEGORIES_FROM_TREE'));
    const answer = await server.getAllCategories().then((allCategories) => ({ allCategories }), failed);
    if (asked === latestTree) dispatch(action('CATALOG/RESPONSE_CATEGORIES_FROM_TREE', answer));
    return 'allCategories' in answer;
  }

  function search(wanted: Partial<Search>) {
    const { searchText, allProductsChecked } = { ...current(), ...wanted };
    if (searchText !== current().searchText) dispatch(action('CATALOG/CHANGE_SEARCHTEXT', searchText));
    if (allProductsChecked !== current().allProductsChecked) dispatch(action('CATALOG/CHANGE_ALL_PRODUCTS'));
    bookmarks.keep('PRODUCTS', { view: { searchText, allProductsChecked } });
  }

  /** Loads the level when the path has become another. */
  function changeFilters(to: Category[] | Category | null): void {
    const before = current().filters;
    dispatch(action('CATALOG/CHANGE_FILTERS', to));
    if (!isSamePath(before, current().filters)) void requestCategoriesAndProducts();
  }

  return {
    requestCategoriesAndProducts,
    failures: { on: failures.on },

    requestCategoriesFromTree,

    requestDeleteProduct: ({ id }: { id: string }) => requestDelete('PRODUCT', id),
    requestDeleteCategory: ({ id }: { id: string }) => requestDelete('CATEGORY', id),

    openCadViewer(request: { modelID: string; qualitySetting: CadQuality }): void {
      dispatch(action('CATALOG/OPEN_CAD_VIEWER', request));
      const model = current().models.find(({ _id }) => _id === request.modelID);
      if (model)
        shellBridge.send('products:open-cad-viewer', { model, qualitySetting: request.qualitySetting });
    },

    shareFileInConference(file: { fileID: string; fileType: string }): void {
      dispatch(action('CATALOG/SHARE_FILE_IN_CONFERENCE', file));
      shellBridge.send('products:share-file-in-conference', file);
    },

    changeFilters,
    /** Shows the level of a category that only an address names; resolves with false when there is none. */
    async enter(id?: string): Promise<boolean> {
      const { filters } = current();
      const above = filters.find(({ _id }) => _id === id);
      if (!id || above) {
        changeFilters(above ?? null);
        return true;
      }
      const isTreeKnown = await requestCategoriesFromTree();
      // Somebody has gone elsewhere meanwhile.
      if (current().filters !== filters) return true;
      const path = pathTo(id, current().allCategories);
      if (path.length > 0) changeFilters(path);
      // Nothing is shown yet, and a further try may find it.
      else if (!isTreeKnown && !current().loadedFilters) failures.send('level');
      else {
        void requestCategoriesAndProducts();
        return false;
      }
      return true;
    },
    changeSearchText: (text: string) => search({ searchText: text }),
    changeAllProducts: () => search({ allProductsChecked: !current().allProductsChecked }),
    /** Looks for the same as when the catalogue was left. */
    resumeSearch: () =>
      search({ searchText: '', allProductsChecked: false, ...bookmarks.find('PRODUCTS')?.view }),
  };
}

import type { Category } from '../../../../protocol/products.ts';
import { statusOf } from '../../../../shared/requests/RequestError.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createProductServer } from '../productServer.ts';
import { categoryBrowserSlice, endOf } from './categoryBrowserSlice.ts';
import { getCategoryFromHierarchy } from './categoryTree.ts';

const { action } = categoryBrowserSlice;

/** Walks the category tree, one level a request. */
export function createCategoryBrowserActions({
  service,
  widgetsStore: { dispatch, getState },
  createLogger,
}: Pick<Widgets, 'service' | 'widgetsStore' | 'createLogger'>) {
  const server = service(createProductServer);
  const logger = createLogger('Store/Products/CategoryBrowser/Actions');
  const browser = () => categoryBrowserSlice.of(getState());

  /** A category that was deleted meanwhile has none: asking for them again would not help. */
  const childrenOf = (parent: string | null): Promise<Category[] | undefined> =>
    server.getCategories(parent ?? undefined).catch((error: unknown) => {
      logger.error(error);
      return statusOf(error) === 404 ? [] : undefined;
    });

  async function requestCategories(): Promise<void> {
    const parent = endOf(browser().filters);
    dispatch(action('CATEGORY_BROWSER/REQUEST_CATEGORIES'));
    const categories = await childrenOf(parent);
    dispatch(action('CATEGORY_BROWSER/RESPONSE_CATEGORIES', { parent, categories, hasFailed: !categories }));
  }

  /** `withSelection` loads the levels below the selected categories too: unticking one must find those inside it. */
  async function requestCategoriesFromHierarchy({ withSelection = false } = {}): Promise<void> {
    const { hierarchyFilters, selectedCategories, originalSelectedCategories = [] } = browser();
    const parent = endOf(hierarchyFilters);
    const selected = withSelection
      ? [...new Set([...selectedCategories, ...originalSelectedCategories])]
      : [];
    dispatch(action('CATEGORY_BROWSER/REQUEST_CATEGORIES_FROM_HIERARCHY'));
    const categories = await childrenOf(parent);
    const answers = categories ? await Promise.all(selected.map(childrenOf)) : [];
    dispatch(
      action('CATEGORY_BROWSER/RESPONSE_CATEGORIES_FROM_HIERARCHY', {
        parent,
        categories,
        nestedCategories: answers.flatMap((children, at) =>
          children ? { parent: selected[at]!, children } : [],
        ),
        hasFailed: !categories || answers.includes(undefined),
      }),
    );
  }

  return {
    requestCategories,
    requestCategoriesFromHierarchy,

    setFilters(filters: Category[]): void {
      dispatch(action('CATEGORY_BROWSER/SET_FILTERS', { filters }));
      void requestCategories();
    },
    changeFilters(to: Category | null): void {
      if (endOf(browser().filters) === (to?._id ?? null)) return;
      dispatch(action('CATEGORY_BROWSER/CHANGE_FILTERS', to));
      void requestCategories();
    },
    changeHierarchy(to: Category | null): void {
      dispatch(action('CATEGORY_BROWSER/CHANGE_HIERARCHY', to));
      const { hierarchy, hierarchyFilters } = browser();
      const level = getCategoryFromHierarchy(endOf(hierarchyFilters), hierarchy);
      if (!level?.children.length) void requestCategoriesFromHierarchy();
    },

    selectCategory: (category: Category) => dispatch(action('CATEGORY_BROWSER/SELECT_CATEGORY', category)),
    /** `original` is what `resetCategories` returns to. */
    setCategories(selectedCategories: string[], original = selectedCategories): void {
      dispatch(action('CATEGORY_BROWSER/SET_CATEGORIES', { selectedCategories, original }));
      void requestCategoriesFromHierarchy({ withSelection: true });
    },
    unselectCategories: () => dispatch(action('CATEGORY_BROWSER/UNSELECT_CATEGORIES')),
    resetCategories: () => dispatch(action('CATEGORY_BROWSER/RESET_CATEGORIES')),
    clearState: () => void dispatch(action('CATEGORY_BROWSER/CLEAR_STATE')),
  };
}

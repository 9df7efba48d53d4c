import type { Category } from '../../../../protocol/products.ts';
import { slice } from '../../../app/store/slice.ts';
import { changePath, isSamePath } from '../categoryPath.ts';
import { attach, markSelectedNodes, toggleCategory, type CategoryNode, type Level } from './categoryTree.ts';

export interface CategoryBrowserState {
  /** Choosing a parent: the path, and the categories below its end. */
  filters: Category[];
  categories: Category[];
  /** Choosing a product's categories: the tree as far as it is loaded, and the path to the level shown. */
  hierarchy: CategoryNode[];
  hierarchyFilters: Category[];
  selectedCategories: string[];
  originalSelectedCategories?: string[];
  /** Both are about the level shown. */
  requestingCategories?: boolean;
  hasFailed?: boolean;
}

/** `parent` is the end of the path that asked. Without `categories` the request has failed. */
interface Answer {
  parent: string | null;
  categories?: Category[];
  nestedCategories?: Level[];
  hasFailed: boolean;
}

const initial: CategoryBrowserState = {
  filters: [],
  categories: [],
  hierarchy: [],
  hierarchyFilters: [],
  selectedCategories: [],
};

export const endOf = (path: Category[]): string | null => path.at(-1)?._id ?? null;

const AT_REST = { requestingCategories: false, hasFailed: false };

const requesting = (state: CategoryBrowserState) => ({ ...state, ...AT_REST, requestingCategories: true });

const selecting = (state: CategoryBrowserState, selectedCategories: string[]): CategoryBrowserState => ({
  ...state,
  selectedCategories,
  hierarchy: markSelectedNodes(state.hierarchy, selectedCategories),
});

export const categoryBrowserSlice = slice('product.categoryBrowser', initial, {
  'CATEGORY_BROWSER/REQUEST_CATEGORIES': requesting,
  'CATEGORY_BROWSER/RESPONSE_CATEGORIES': (state, answer: Answer) => {
    const { parent, categories = state.categories, hasFailed } = answer;
    return parent === endOf(state.filters) ? { ...state, ...AT_REST, categories, hasFailed } : state;
  },
  // The old rows go with their level, or a second click on one would make a sibling a child.
  'CATEGORY_BROWSER/CHANGE_FILTERS': (state, to: Category | null) => {
    const filters = changePath(state.filters, to);
    return isSamePath(filters, state.filters) ? state : { ...state, filters, categories: [] };
  },
  'CATEGORY_BROWSER/SET_FILTERS': (_state, { filters }: { filters: Category[] }) => ({ ...initial, filters }),

  'CATEGORY_BROWSER/REQUEST_CATEGORIES_FROM_HIERARCHY': requesting,
  'CATEGORY_BROWSER/RESPONSE_CATEGORIES_FROM_HIERARCHY': (state, answer: Answer) => {
    const { parent, categories, nestedCategories = [], hasFailed } = answer;
    const levels = categories ? [{ parent, children: categories }, ...nestedCategories] : [];
    const outcome = parent === endOf(state.hierarchyFilters) && { ...AT_REST, hasFailed };
    const hierarchy = attach(state.hierarchy, levels);
    return selecting({ ...state, ...outcome, hierarchy }, state.selectedCategories);
  },
  'CATEGORY_BROWSER/CHANGE_HIERARCHY': (state, to: Category | null) => ({
    ...state,
    ...AT_REST,
    hierarchyFilters: changePath(state.hierarchyFilters, to),
  }),

  'CATEGORY_BROWSER/SELECT_CATEGORY': (state, { _id }: Category) =>
    selecting(state, toggleCategory(state.hierarchy, state.selectedCategories, _id)),
  'CATEGORY_BROWSER/UNSELECT_CATEGORIES': (state) => selecting(state, []),
  'CATEGORY_BROWSER/SET_CATEGORIES': (
    state,
    { selectedCategories, original }: Record<'selectedCategories' | 'original', string[]>,
  ) => selecting({ ...state, originalSelectedCategories: original }, selectedCategories),
  'CATEGORY_BROWSER/RESET_CATEGORIES': (state) => selecting(state, state.originalSelectedCategories ?? []),
  'CATEGORY_BROWSER/CLEAR_STATE': (state) => ({ ...state, ...initial }),
});

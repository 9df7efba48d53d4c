import type { MediaFile } from '../../../../protocol/files.ts';
import type { Category, WrittenCategory } from '../../../../protocol/products.ts';
import { isRefusal } from '../../../../shared/requests/RequestError.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createDraft, type DraftNeeds } from '../../editing/draft.ts';
import { withAllCodes } from '../../editing/localization.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { pathTo } from '../categoryPath.ts';
import { filesOf } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyCategory } from '../records.ts';
import { createCategoryBrowserActions } from './categoryBrowser.ts';
import { categoryBrowserSlice, endOf } from './categoryBrowserSlice.ts';
import { categoryEditorSlice } from './categoryEditorSlice.ts';

const { action } = categoryEditorSlice;

const contentOf = ({ avatar, name, parentCategory }: WrittenCategory): WrittenCategory => ({
  avatar,
  name: withAllCodes(name),
  parentCategory,
});

const marksOf = ({ avatar, name, parentCategory }: WrittenCategory) => ({
  icon: avatar?.id,
  name: withAllCodes(name),
  parentCategory,
});

/** Loads, changes and stores the category in the form. */
export function createCategoryEditorActions(
  widgets: Pick<Widgets, 'service' | 'translationService' | 'widgetsStore'> & DraftNeeds,
) {
  const { service, translationService, router } = widgets;
  const { dispatch, getState } = widgets.widgetsStore;
  const server = service(createProductServer);
  const browser = service(createCategoryBrowserActions);
  const editor = () => categoryEditorSlice.of(getState());
  const parentOf = () => endOf(categoryBrowserSlice.of(getState()).filters);
  const catalogPath = () => catalogSlice.of(getState()).filters;

  /** Every category, as the server had them last. */
  let known: Category[] = [];
  /** The parent of the category made before in this visit, and of the next one. */
  let latestParent: string | null | undefined;

  async function getAll(): Promise<Category[]> {
    known = await server.getAllCategories();
    return known;
  }

  /** A colleague may have deleted the parent: then the next press saves the category below what is left of its path. */
  async function refused(error: unknown): Promise<never> {
    if (isRefusal(error)) {
      await getAll();
      const { filters } = categoryBrowserSlice.of(getState());
      const left = filters.filter(({ _id }) => known.some((one) => one._id === _id));
      if (left.length < filters.length) browser.setFilters(left);
    }
    throw error;
  }

  let written = contentOf({ ...emptyCategory(), parentCategory: null });
  function record(): WrittenCategory {
    const now = contentOf({ ...editor().category, parentCategory: parentOf() });
    if (!isSame(now, written)) written = now;
    return written;
  }

  const draft = createDraft<WrittenCategory>(widgets, {
    name: 'category',
    mark: 'productId',
    form: {
      record,
      written: (category) => category,
      first: () => ({
        ...emptyCategory(),
        parentCategory: latestParent === undefined ? endOf(catalogPath()) : latestParent,
      }),
      isUntouched: ({ avatar, name }) => isSame({ avatar, name }, emptyCategory()),
      show({ parentCategory, ...category }) {
        const { filters } = categoryBrowserSlice.of(getState());
        browser.setFilters(pathTo(parentCategory, [...known, ...catalogPath(), ...filters]));
        dispatch(action('CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT', { category }));
      },
      clear() {
        latestParent = undefined;
        dispatch(action('CATEGORY_EDITOR/CLEAR_STATE'));
        browser.clearState();
      },
      titleOf: ({ name }) => translationService.getTranslation(name),
      filesOf,
      startNew: () => router.go('/products/create/category'),
    },
    server: {
      // The form comes with its path, or a save would move the category to the top level.
      get: async (id) => contentOf((await Promise.all([server.getCategory(id).catch(refused), getAll()]))[0]),
      prepare: getAll,
      find: async (content) => (await getAll()).find((one) => isSame(marksOf(one), marksOf(content)))?._id,
      create(category, { work }) {
        latestParent = category.parentCategory;
        return server.createCategory(category, work).catch(refused);
      },
      update: (id, category, { work }) => server.updateCategory(id, category, work).catch(refused),
    },
  });

  const changeLocale = (code: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_LOCALE', code));

  return {
    draft,
    changeLocale,
    /** The title of a category, for the list of possible parents. */
    titleOf: (id: string) =>
      translationService.getTranslation(known.find(({ _id }) => _id === id)?.name ?? {}),
    changeName: (text: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_NAME', text)),
    addAvatar: (avatar: MediaFile) => dispatch(action('CATEGORY_EDITOR/ADD_AVATAR', { avatar })),
    /** False when the icon had to stay. */
    removeAvatar: () =>
      draft.removePicture(editor().category.avatar, () => dispatch(action('CATEGORY_EDITOR/REMOVE_AVATAR'))),

    /** Returns the way to close. What is in the form then is kept. */
    open(id?: string): () => void {
      changeLocale(translationService.getLanguage());
      return draft.open(id);
    },
  };
}

import type { MediaFile } from '../../../../protocol/files.ts';
import type { Category, WrittenCategory } from '../../../../protocol/products.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { withAllCodes } from '../../editing/localization.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { pathTo } from '../categoryPath.ts';
import { createFormFiles } from '../editing/formFiles.ts';
import { createRecordForm } from '../editing/recordForm.ts';
import { categoryEmpty } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyCategory, type EditedCategory } from '../records.ts';
import { createCategoryBrowserActions } from './categoryBrowser.ts';
import { categoryBrowserSlice, endOf } from './categoryBrowserSlice.ts';
import { categoryEditorSlice } from './categoryEditorSlice.ts';

const { action } = categoryEditorSlice;

/** The end of the path is the parent. */
type CategoryDraft = EditedCategory & { path: Category[] };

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
export function createCategoryEditorActions({
  service,
  widgetsStore: { dispatch, getState },
  translationService,
  createLogger,
  keptWork,
  router,
  restClient,
}: Pick<
  Widgets,
  'service' | 'widgetsStore' | 'translationService' | 'createLogger' | 'keptWork' | 'restClient' | 'router'
>) {
  const server = service(createProductServer);
  const browser = service(createCategoryBrowserActions);
  const logger = createLogger('Store/Products/CategoryEditor/Actions');
  const files = createFormFiles(server, logger);
  const editor = () => categoryEditorSlice.of(getState());

  /** Every category, as the server had them last. */
  let known: Category[] = [];

  async function getAll(): Promise<Category[]> {
    known = await server.getAllCategories();
    return known;
  }

  const form = createRecordForm<WrittenCategory, CategoryDraft, Category>(
    { keptWork, restClient, router, files, logger },
    {
      name: 'category',
      titleOf: ({ name }) => translationService.getTranslation(name),
      contentIn: contentOf,
      contentOf: ({ path, ...category }) => contentOf({ ...category, parentCategory: endOf(path) }),
      draftOf: ({ avatar, name, parentCategory }) => ({ avatar, name, path: pathTo(parentCategory, known) }),
      form() {
        const { avatar, name } = editor().category;
        return { avatar, name, path: categoryBrowserSlice.of(getState()).filters };
      },
      isEmpty: ({ avatar, name }) => categoryEmpty({ avatar, name }),
      first: () => ({ ...emptyCategory(), path: catalogSlice.of(getState()).filters }),
      show({ path, ...category }, stored) {
        browser.setFilters(path);
        dispatch(action('CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT', { category: stored, form: category }));
      },
      clear() {
        dispatch(action('CATEGORY_EDITOR/CLEAR_STATE'));
        browser.clearState();
      },
      loading: () => dispatch(action('CATEGORY_EDITOR/REQUEST_CATEGORY_FOR_EDIT')),
      notLoaded: (error) => dispatch(action('CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT', { error })),
      sending: () => dispatch(action('CATEGORY_EDITOR/REQUEST_ADD_UPDATE_CATEGORY')),
      notSaved: (error) => dispatch(action('CATEGORY_EDITOR/RESPONSE_ADD_UPDATE_CATEGORY', { error })),
      saved() {
        dispatch(action('CATEGORY_EDITOR/RESPONSE_ADD_UPDATE_CATEGORY', {}));
        void browser.requestCategories();
      },
      // The form comes with its path, or a save would move the category to the top level.
      get: async (id) => (await Promise.all([server.getCategory(id), getAll()]))[0],
      find: async (content) => (await getAll()).find((one) => isSame(marksOf(one), marksOf(content))),
      create: server.createCategory,
      update: server.updateCategory,
    },
  );

  const changeLocale = (code: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_LOCALE', code));

  return {
    form,
    changeLocale,
    /** Of a category that an edit may have as its parent. */
    titleOf: (id: string) =>
      translationService.getTranslation(known.find(({ _id }) => _id === id)?.name ?? {}),
    changeName: (text: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_NAME', text)),
    addAvatar: (avatar: MediaFile) => dispatch(action('CATEGORY_EDITOR/ADD_AVATAR', { avatar })),
    /** False when the icon had to stay. */
    removeAvatar: () => form.removeAvatar(() => dispatch(action('CATEGORY_EDITOR/REMOVE_AVATAR'))),

    /** Answers with the way to close. What is in the form then is kept. */
    open(id?: string): () => void {
      changeLocale(translationService.getLanguage());
      return form.open(id);
    },
  };
}

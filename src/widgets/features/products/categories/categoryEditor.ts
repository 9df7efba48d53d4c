import type { MediaFile } from '../../../../protocol/files.ts';
import type { Category } from '../../../../protocol/products.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { createFormFiles } from '../editing/formFiles.ts';
import { getCategoryFileDifference } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyCategory } from '../records.ts';
import { createCategoryBrowserActions } from './categoryBrowser.ts';
import { categoryBrowserSlice, endOf } from './categoryBrowserSlice.ts';
import { categoryEditorSlice } from './categoryEditorSlice.ts';

const { action } = categoryEditorSlice;

/** Loads, changes and stores the category in the form. */
export function createCategoryEditorActions({
  service,
  widgetsStore: { dispatch, getState },
  translationService,
  createLogger,
}: Pick<Widgets, 'service' | 'widgetsStore' | 'translationService' | 'createLogger'>) {
  const server = service(createProductServer);
  const browser = service(createCategoryBrowserActions);
  const logger = createLogger('Store/Products/CategoryEditor/Actions');
  const files = createFormFiles(server, logger);
  const editor = () => categoryEditorSlice.of(getState());
  const catalog = () => catalogSlice.of(getState());
  const difference = () =>
    getCategoryFileDifference(editor().originalCategory ?? emptyCategory(), editor().category);

  /** Counts the records that the form has held: an answer belongs to the one that asked. */
  let round = 0;
  /** The catalogue may still show these as they were before. */
  const updated = new Set<string>();

  async function getCategory(id: string): Promise<Category> {
    const { filters, categories } = catalog();
    const known = !updated.has(id) && [...categories, ...filters].find(({ _id }) => _id === id);
    return known || server.getCategory(id);
  }

  /** From the top level down. */
  async function ancestorsOf(category: Category): Promise<Category[]> {
    const path = [category];
    let id = category.parentCategory;
    while (id !== null && !path.some(({ _id }) => _id === id)) {
      const parent = await getCategory(id);
      path.unshift(parent);
      id = parent.parentCategory;
    }
    return path.slice(0, -1);
  }

  async function requestCategoryForEdit(id: string): Promise<void> {
    const asked = ++round;
    dispatch(action('CATEGORY_EDITOR/REQUEST_CATEGORY_FOR_EDIT'));
    try {
      const category = await getCategory(id);
      // The form comes with its path, or a save would move the category to the top level.
      const path = await ancestorsOf(category);
      if (asked !== round) return;
      browser.setFilters(path);
      dispatch(action('CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT', { category }));
    } catch (error) {
      logger.error(error);
      if (asked === round) dispatch(action('CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT', { error }));
    }
  }

  const changeLocale = (code: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_LOCALE', code));

  function reset(): void {
    round++;
    dispatch(action('CATEGORY_EDITOR/CLEAR_STATE'));
  }

  return {
    requestCategoryForEdit,
    changeLocale,
    changeName: (text: string) => dispatch(action('CATEGORY_EDITOR/CHANGE_NAME', text)),
    addAvatar: (avatar: MediaFile) => dispatch(action('CATEGORY_EDITOR/ADD_AVATAR', { avatar })),

    /** With the id of a stored category; answers with the way to close. No later form starts from that record. */
    open(id?: string): (() => void) | undefined {
      changeLocale(translationService.getLanguage());
      if (id === undefined) return void browser.setFilters(catalog().filters);
      void requestCategoryForEdit(id);
      return reset;
    },

    /** False when the icon had to stay. A stored category's goes with the update. */
    async removeAvatar(): Promise<boolean> {
      const [added] = difference().addedFiles;
      if (editor().originalCategory) files.drop(added ? [added] : []);
      else if (added && !(await files.dropAndWait(added))) return false;
      if (!added || editor().category.avatar === added) dispatch(action('CATEGORY_EDITOR/REMOVE_AVATAR'));
      return true;
    },

    /** False when the server has not stored it. */
    async requestAddUpdateCategory(): Promise<boolean> {
      const asked = round;
      const id = editor().originalCategory?._id;
      const { avatar, name } = editor().category;
      const written = { avatar, name, parentCategory: endOf(categoryBrowserSlice.of(getState()).filters) };
      const { removedFiles } = difference();
      if (id) updated.add(id);
      dispatch(action('CATEGORY_EDITOR/REQUEST_ADD_UPDATE_CATEGORY'));
      try {
        const category = await (id ? server.updateCategory(id, written) : server.createCategory(written));
        files.dropReplaced(removedFiles);
        if (asked !== round) return true;
        dispatch(action('CATEGORY_EDITOR/RESPONSE_ADD_UPDATE_CATEGORY', { category }));
        if (!id) void browser.requestCategories();
        return true;
      } catch (error) {
        logger.error(error);
        if (asked === round) dispatch(action('CATEGORY_EDITOR/RESPONSE_ADD_UPDATE_CATEGORY', { error }));
        return false;
      }
    },

    clearState(): void {
      files.drop(difference().addedFiles);
      reset();
      browser.clearState();
    },
  };
}

import type { MediaFile } from '../../../../protocol/files.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Action } from '../../../app/store/slice.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { createCategoryBrowserActions } from '../categories/categoryBrowser.ts';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import { createFormFiles } from '../editing/formFiles.ts';
import { getProductFileDifference } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyProduct, writeProduct } from '../records.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import { copyOf, type CopyOptions } from './productRules.ts';

const { action } = productEditorSlice;

/** Loads, changes and stores the product in the form. */
export function createProductEditorActions({
  service,
  widgetsStore: { dispatch, getState },
  translationService,
  createLogger,
}: Pick<Widgets, 'service' | 'widgetsStore' | 'translationService' | 'createLogger'>) {
  const server = service(createProductServer);
  const browser = service(createCategoryBrowserActions);
  const logger = createLogger('Store/Products/ProductEditor/Actions');
  const files = createFormFiles(server, logger);
  const editor = () => productEditorSlice.of(getState());
  const listed = (id: string) => catalogSlice.of(getState()).products.find(({ _id }) => _id === id);
  const difference = () =>
    getProductFileDifference(editor().originalProduct ?? emptyProduct(), editor().product);
  const failed = (error: unknown) => void logger.error(error);

  /** Counts the records that the form has held: an answer belongs to the one that asked. */
  let round = 0;
  /** The catalogue may still show these as they were before. */
  const updated = new Set<string>();

  async function requestProductForEdit(id: string): Promise<void> {
    const asked = ++round;
    dispatch(action('PRODUCT_EDITOR/REQUEST_PRODUCT_FOR_EDIT'));
    try {
      const product = (!updated.has(id) && listed(id)) || (await server.getProduct(id));
      if (asked !== round) return;
      browser.setCategories(product.categories);
      dispatch(action('PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT', { product }));
    } catch (error) {
      logger.error(error);
      if (asked === round) dispatch(action('PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT', { error }));
    }
  }

  function reset(): void {
    round++;
    dispatch(action('PRODUCT_EDITOR/CLEAR_STATE'));
    browser.clearState();
  }

  /** Uploads of this edit go as they leave the form. The files of a stored product go with its update. */
  function removeWithFiles(removal: Action): void {
    const before = difference().addedFiles;
    dispatch(removal);
    const after = difference().addedFiles;
    files.drop(before.filter((file) => !after.includes(file)));
  }

  return {
    requestProductForEdit,

    /** With the id of a stored product; answers with the way to close. No later form starts from that record. */
    open(id?: string): (() => void) | undefined {
      dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', translationService.getLanguage()));
      if (id === undefined) return undefined;
      void requestProductForEdit(id);
      return reset;
    },

    async requestInstructions(): Promise<void> {
      dispatch(action('PRODUCT_EDITOR/REQUEST_INSTRUCTIONS'));
      const instructions = await server.getInstructions().catch(failed);
      dispatch(action('PRODUCT_EDITOR/RESPONSE_INSTRUCTIONS', { instructions }));
    },

    async requestModels(): Promise<void> {
      dispatch(action('PRODUCT_EDITOR/REQUEST_MODELS'));
      const models = (await server.getModels().catch(failed))?.filter(({ metadata }) => metadata.status);
      dispatch(action('PRODUCT_EDITOR/RESPONSE_MODELS', { models }));
    },

    addSection: (index: number) => dispatch(action('PRODUCT_EDITOR/ADD_SECTION', { index, id: uuid() })),
    removeSection: (id: string) => removeWithFiles(action('PRODUCT_EDITOR/REMOVE_SECTION', id)),
    removeSectionFile: (id: string, fileID: string) =>
      removeWithFiles(action('PRODUCT_EDITOR/REMOVE_SECTION_FILE', { id, fileID })),

    addSectionFile(id: string, file: MediaFile): void {
      if (editor().product.sections.some((section) => section.id === id))
        dispatch(action('PRODUCT_EDITOR/ADD_SECTION_FILE', { id, file }));
      // The section was removed during the upload.
      else files.drop([file]);
    },

    /** False when the icon had to stay. */
    async removeAvatar(): Promise<boolean> {
      const { product, originalProduct } = editor();
      const removal = action('PRODUCT_EDITOR/REMOVE_AVATAR');
      if (originalProduct || !product.avatar) removeWithFiles(removal);
      else if (!(await files.dropAndWait(product.avatar))) return false;
      else if (editor().product.avatar === product.avatar) dispatch(removal);
      return true;
    },

    /** False when the server has not stored it. */
    async requestAddUpdateProduct(): Promise<boolean> {
      const asked = round;
      const id = editor().originalProduct?._id;
      const written = writeProduct(editor().product, categoryBrowserSlice.of(getState()).selectedCategories);
      const { removedFiles } = difference();
      if (id) updated.add(id);
      dispatch(action('PRODUCT_EDITOR/REQUEST_ADD_UPDATE_PRODUCT'));
      try {
        const product = await (id ? server.updateProduct(id, written) : server.createProduct(written));
        files.dropReplaced(removedFiles);
        if (asked !== round) return true;
        dispatch(action('PRODUCT_EDITOR/RESPONSE_ADD_UPDATE_PRODUCT', { product }));
        browser.unselectCategories();
        return true;
      } catch (error) {
        logger.error(error);
        if (asked === round) dispatch(action('PRODUCT_EDITOR/RESPONSE_ADD_UPDATE_PRODUCT', { error }));
        return false;
      }
    },

    clearState(): void {
      files.drop(difference().addedFiles);
      reset();
    },

    /** Fills the form of a new product from one that the catalogue lists. */
    async copyProduct({ id, ...options }: CopyOptions & { id: string }): Promise<void> {
      const source = listed(id);
      if (!source) throw new Error('No or malformed payload');
      round++;
      if (options.copyCategory) browser.setCategories(source.categories);
      dispatch(action('PRODUCT_EDITOR/COPY_PRODUCT', { product: copyOf(source, options, uuid) }));
    },
  };
}

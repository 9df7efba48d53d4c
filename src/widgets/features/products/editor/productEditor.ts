import type { MediaFile } from '../../../../protocol/files.ts';
import type { Product, WrittenProduct } from '../../../../protocol/products.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { createCategoryBrowserActions } from '../categories/categoryBrowser.ts';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import { collectDescendants } from '../categories/categoryTree.ts';
import { pathTo } from '../categoryPath.ts';
import { createFormFiles } from '../editing/formFiles.ts';
import { createRecordForm } from '../editing/recordForm.ts';
import { productEmpty } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyProduct, writeProduct } from '../records.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import {
  contentOf,
  copyOf,
  draftOf,
  isMadeOf,
  type CopyOptions,
  type ProductContent,
  type ProductDraft,
} from './productRules.ts';

const { action } = productEditorSlice;

/** Loads, changes and stores the product in the form. */
export function createProductEditorActions({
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
  const logger = createLogger('Store/Products/ProductEditor/Actions');
  const files = createFormFiles(server, logger);
  const editor = () => productEditorSlice.of(getState());
  const browsed = () => categoryBrowserSlice.of(getState());
  const listed = (id: string) => catalogSlice.of(getState()).products.find(({ _id }) => _id === id);
  const failed = (error: unknown) => void logger.error(error);

  /** For the next form of a new product. */
  let copy: ProductDraft | undefined;

  function written({ categories, ...content }: ProductContent): WrittenProduct {
    const known = [
      ...collectDescendants({ children: browsed().hierarchy }),
      ...(editor().originalProduct?.categories ?? []),
    ];
    // Two people's choices together may lack a category above another.
    const above = categories.flatMap((id) => pathTo(id, known).map(({ _id }) => _id));
    return writeProduct({ ...content, categories: [...new Set([...categories, ...above])] });
  }

  const form = createRecordForm<ProductContent, ProductDraft, Product>(
    { keptWork, restClient, router, files, logger },
    {
      name: 'product',
      titleOf: ({ name }) => translationService.getTranslation(name),
      contentOf,
      contentIn: (product) => contentOf({ ...product, categories: product.categories.map(({ _id }) => _id) }),
      draftOf,
      form() {
        const { avatar, name, description, detailedDescription, sections } = editor().product;
        const categories = browsed().selectedCategories;
        return { avatar, name, description, detailedDescription, sections, categories };
      },
      isEmpty: ({ categories, ...product }) => productEmpty(product) && categories.length === 0,
      first: () => copy ?? { ...emptyProduct(), categories: [] },
      show({ categories, ...product }, stored) {
        browser.setCategories(
          categories,
          stored?.categories.map(({ _id }) => _id),
        );
        dispatch(
          stored
            ? action('PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT', { product: stored, form: product })
            : action('PRODUCT_EDITOR/COPY_PRODUCT', { product }),
        );
      },
      clear() {
        copy = undefined;
        dispatch(action('PRODUCT_EDITOR/CLEAR_STATE'));
        browser.clearState();
      },
      loading: () => dispatch(action('PRODUCT_EDITOR/REQUEST_PRODUCT_FOR_EDIT')),
      notLoaded: (error) => dispatch(action('PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT', { error })),
      sending: () => dispatch(action('PRODUCT_EDITOR/REQUEST_ADD_UPDATE_PRODUCT')),
      notSaved: (error) => dispatch(action('PRODUCT_EDITOR/RESPONSE_ADD_UPDATE_PRODUCT', { error })),
      saved() {
        copy = undefined;
        dispatch(action('PRODUCT_EDITOR/RESPONSE_ADD_UPDATE_PRODUCT', {}));
        browser.unselectCategories();
      },
      get: server.getProduct,
      find: async (content) => (await server.getProducts([])).find((product) => isMadeOf(product, content)),
      create: (content, work) => server.createProduct(written(content), work),
      update: (id, content, work) => server.updateProduct(id, written(content), work),
    },
  );

  function addSectionFile(id: string, file: MediaFile): void {
    if (editor().product.sections.some((section) => section.id === id))
      dispatch(action('PRODUCT_EDITOR/ADD_SECTION_FILE', { id, file }));
    // The section was removed during the upload.
    else files.drop([file]);
  }

  return {
    form,

    /** Answers with the way to close. What is in the form then is kept. */
    open(id?: string): () => void {
      dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', translationService.getLanguage()));
      return form.open(id);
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
    removeSection: (id: string) =>
      form.removeWithFiles(() => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION', id))),
    removeSectionFile: (id: string, fileID: string) =>
      form.removeWithFiles(() => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION_FILE', { id, fileID }))),

    addSectionFile,
    /** Its upload began in an earlier visit. */
    addLateFile(file: MediaFile, place: string): void {
      if (place !== 'avatar') addSectionFile(place, file);
      else if (editor().product.avatar) files.drop([file]);
      else dispatch(action('PRODUCT_EDITOR/ADD_AVATAR', { avatar: file }));
    },

    /** False when the icon had to stay. */
    removeAvatar: () => form.removeAvatar(() => dispatch(action('PRODUCT_EDITOR/REMOVE_AVATAR'))),

    /** The next form of a new product begins with texts of one that the catalogue lists. */
    async copyProduct({ id, ...options }: CopyOptions & { id: string }): Promise<void> {
      const source = listed(id);
      if (!source) throw new Error('No or malformed payload');
      const categories = options.copyCategory ? source.categories.map(({ _id }) => _id) : [];
      copy = { ...copyOf(source, options, uuid), categories };
    },
  };
}

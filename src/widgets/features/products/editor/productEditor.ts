import type { MediaFile } from '../../../../protocol/files.ts';
import type { Category, LinkedInstruction, WrittenProduct } from '../../../../protocol/products.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createDraft, type DraftNeeds } from '../../editing/draft.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { createCategoryBrowserActions } from '../categories/categoryBrowser.ts';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import { collectDescendants } from '../categories/categoryTree.ts';
import { pathTo } from '../categoryPath.ts';
import { filesOf } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { emptyProduct } from '../records.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import {
  copyOf,
  createProductWriter,
  editedOf,
  isMadeOf,
  type CopyOptions,
  type ShownProduct,
} from './productRules.ts';

const { action } = productEditorSlice;

/** Loads, changes and stores the product in the form. */
export function createProductEditorActions(
  widgets: Pick<Widgets, 'service' | 'translationService' | 'widgetsStore'> & DraftNeeds,
) {
  const { service, translationService, createLogger, router } = widgets;
  const { dispatch, getState } = widgets.widgetsStore;
  const server = service(createProductServer);
  const browser = service(createCategoryBrowserActions);
  const logger = createLogger('Store/Products/ProductEditor/Actions');
  const editor = () => productEditorSlice.of(getState());
  const browsed = () => categoryBrowserSlice.of(getState());
  const listed = (id: string) => catalogSlice.of(getState()).products.find(({ _id }) => _id === id);
  const failed = (error: unknown) => void logger.error(error);

  /** A copy for the next form of a new product. */
  let copy: ShownProduct | undefined;
  /** The product that was copied last. It may look like its copy, and must not be taken for the stored copy. */
  let sourceId: string | undefined;
  /** The categories of the stored product. */
  let knownCategories: Category[] = [];
  /** The instructions to which the product links, as they were last seen. */
  const instructions = new Map<string, LinkedInstruction>();
  const written = createProductWriter((one) => instructions.has(one._id) || instructions.set(one._id, one));

  let shown: ShownProduct = { ...emptyProduct(), categories: [] };
  let source: object | undefined;
  function record(): ShownProduct {
    const [{ product }, { selectedCategories: categories }] = [editor(), browsed()];
    if (source !== product || shown.categories !== categories) shown = { ...product, categories };
    source = product;
    return shown;
  }

  function withAncestors({ categories, ...content }: WrittenProduct): WrittenProduct {
    const known = [...collectDescendants({ children: browsed().hierarchy }), ...knownCategories];
    // Two people's choices together may lack a category above another.
    const above = categories.flatMap((id) => pathTo(id, known).map(({ _id }) => _id));
    return { ...content, categories: [...new Set([...categories, ...above])] };
  }

  const draft = createDraft<WrittenProduct, ShownProduct>(widgets, {
    name: 'product',
    mark: 'productId',
    form: {
      record,
      written,
      first: () => written(copy ?? { ...emptyProduct(), categories: [] }),
      isUntouched: (content) => isSame(content, { ...emptyProduct(), categories: [] }),
      show({ categories, ...content }, stored) {
        browser.setCategories(categories, stored?.categories);
        dispatch(
          action('PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT', { product: editedOf(content, instructions) }),
        );
      },
      clear() {
        copy = undefined;
        dispatch(action('PRODUCT_EDITOR/CLEAR_STATE'));
        browser.clearState();
      },
      titleOf: ({ name }) => translationService.getTranslation(name),
      filesOf,
      startNew: () => router.go('/products/create/product'),
    },
    server: {
      async get(id) {
        const product = await server.getProduct(id);
        knownCategories = product.categories;
        for (const one of product.sections.flatMap((section) => section.instructions))
          instructions.set(one._id, one);
        return { ...product, categories: knownCategories.map(({ _id }) => _id) };
      },
      find: async (content) =>
        (await server.getProducts([])).find(
          (product) => product._id !== sourceId && isMadeOf(product, content),
        )?._id,
      create(content, { work }) {
        copy = undefined;
        return server.createProduct(withAncestors(content), work);
      },
      update: (id, content, { work }) => server.updateProduct(id, withAncestors(content), work),
    },
  });

  function addSectionFile(id: string, file: MediaFile): void {
    if (editor().product.sections.some((section) => section.id === id))
      dispatch(action('PRODUCT_EDITOR/ADD_SECTION_FILE', { id, file }));
    // The section was removed during the upload.
    else draft.drop(file);
  }

  return {
    draft,

    /** Returns the way to close. What is in the form then is kept. */
    open(id?: string): () => void {
      dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', translationService.getLanguage()));
      return draft.open(id);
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
    removeSection: (id: string) => draft.remove(() => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION', id))),
    removeSectionFile: (id: string, fileID: string) =>
      draft.remove(() => dispatch(action('PRODUCT_EDITOR/REMOVE_SECTION_FILE', { id, fileID }))),

    addSectionFile,

    /** False when the icon had to stay. */
    removeAvatar: () =>
      draft.removePicture(editor().product.avatar, () => dispatch(action('PRODUCT_EDITOR/REMOVE_AVATAR'))),

    /** The next form of a new product begins with texts of one that the catalogue lists. */
    async copyProduct({ id, ...options }: CopyOptions & { id: string }): Promise<void> {
      const source = listed(id);
      if (!source) throw new Error('No or malformed payload');
      const categories = options.copyCategory ? source.categories.map(({ _id }) => _id) : [];
      copy = { ...copyOf(source, options, uuid), categories };
      sourceId = id;
    },
  };
}

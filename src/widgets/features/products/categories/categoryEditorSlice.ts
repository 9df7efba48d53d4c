import type { MediaFile } from '../../../../protocol/files.ts';
import type { Category } from '../../../../protocol/products.ts';
import { LANGUAGE_CODES } from '../../../../shared/texts/texts.ts';
import { slice } from '../../../app/store/slice.ts';
import { emptyCategory, type EditedCategory } from '../records.ts';

export interface CategoryEditorState {
  category: EditedCategory;
  /** As it was loaded; a new category has none. */
  originalCategory?: Category;
  locales: string[];
  selectedLocale: string;
  requestingCategoryForEdit?: boolean;
  requestingAddCategory?: boolean;
  /** Of the last load or save. */
  error?: unknown;
}

type Failure = { error: unknown };
/** Without a stored category the form is that of a new one. */
type Loaded = { category?: Category; form: EditedCategory };

const categoryEditorInitialState: CategoryEditorState = {
  category: emptyCategory(),
  locales: LANGUAGE_CODES,
  selectedLocale: 'en',
};

const fresh = ({ selectedLocale }: CategoryEditorState) => ({
  ...categoryEditorInitialState,
  selectedLocale,
});

const changed = (state: CategoryEditorState, fields: Partial<EditedCategory>) => ({
  ...state,
  category: { ...state.category, ...fields },
});

export const categoryEditorSlice = slice('product.categoryEditor', categoryEditorInitialState, {
  'CATEGORY_EDITOR/REQUEST_CATEGORY_FOR_EDIT': (state) => ({
    ...fresh(state),
    requestingCategoryForEdit: true,
  }),
  'CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT': (state, answer: Loaded | Failure) => ({
    ...state,
    ...('error' in answer ? answer : { category: answer.form, originalCategory: answer.category }),
    requestingCategoryForEdit: false,
  }),
  'CATEGORY_EDITOR/REQUEST_ADD_UPDATE_CATEGORY': (state) => ({ ...state, requestingAddCategory: true }),
  'CATEGORY_EDITOR/RESPONSE_ADD_UPDATE_CATEGORY': (state, answer: Partial<Failure>) => ({
    ...('error' in answer ? { ...state, ...answer } : { ...fresh(state), error: null }),
    requestingAddCategory: false,
  }),

  'CATEGORY_EDITOR/ADD_AVATAR': (state, { avatar }: { avatar: MediaFile }) => changed(state, { avatar }),
  'CATEGORY_EDITOR/REMOVE_AVATAR': (state) => changed(state, { avatar: null }),
  'CATEGORY_EDITOR/CHANGE_NAME': (state, text: string) =>
    changed(state, { name: { ...state.category.name, [state.selectedLocale]: text } }),
  'CATEGORY_EDITOR/CHANGE_LOCALE': (state, selectedLocale: string) => ({ ...state, selectedLocale }),
  'CATEGORY_EDITOR/CLEAR_STATE': () => categoryEditorInitialState,
});

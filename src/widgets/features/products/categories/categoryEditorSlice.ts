import type { MediaFile } from '../../../../protocol/files.ts';
import { LANGUAGE_CODES } from '../../../../shared/texts/texts.ts';
import { slice } from '../../../app/store/slice.ts';
import { emptyCategory, type EditedCategory } from '../records.ts';

export interface CategoryEditorState {
  category: EditedCategory;
  locales: string[];
  selectedLocale: string;
}

const categoryEditorInitialState: CategoryEditorState = {
  category: emptyCategory(),
  locales: LANGUAGE_CODES,
  selectedLocale: 'en',
};

const changed = (state: CategoryEditorState, fields: Partial<EditedCategory>) => ({
  ...state,
  category: { ...state.category, ...fields },
});

export const categoryEditorSlice = slice('product.categoryEditor', categoryEditorInitialState, {
  'CATEGORY_EDITOR/RESPONSE_CATEGORY_FOR_EDIT': (
    state,
    { category }: Pick<CategoryEditorState, 'category'>,
  ) => ({ ...state, category }),

  'CATEGORY_EDITOR/ADD_AVATAR': (state, { avatar }: { avatar: MediaFile }) => changed(state, { avatar }),
  'CATEGORY_EDITOR/REMOVE_AVATAR': (state) => changed(state, { avatar: null }),
  'CATEGORY_EDITOR/CHANGE_NAME': (state, text: string) =>
    changed(state, { name: { ...state.category.name, [state.selectedLocale]: text } }),
  'CATEGORY_EDITOR/CHANGE_LOCALE': (state, selectedLocale: string) => ({ ...state, selectedLocale }),
  'CATEGORY_EDITOR/CLEAR_STATE': () => categoryEditorInitialState,
});

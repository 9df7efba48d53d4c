import type { CadModelFile } from '../../../../protocol/cadModels.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import type { LinkButton, LinkedInstruction } from '../../../../protocol/products.ts';
import { LANGUAGE_CODES } from '../../../../shared/texts/texts.ts';
import { afterDrop, type Drop } from '../../../../ui/inputs/drop.ts';
import { slice } from '../../../app/store/slice.ts';
import { emptyProduct, idOf, type EditedProduct, type EditedSection } from '../records.ts';
import { bareSection } from './productRules.ts';

export interface ProductEditorState {
  product: EditedProduct;
  /** What the dialogs of a section offer. */
  instructions: LinkedInstruction[];
  models: CadModelFile[];
  locales: string[];
  selectedLocale: string;
  requestingInstructions?: boolean;
  requestingModels?: boolean;
  haveInstructionsFailed?: boolean;
  haveModelsFailed?: boolean;
}

type State = ProductEditorState;

const initial: State = {
  product: emptyProduct(),
  instructions: [],
  models: [],
  locales: LANGUAGE_CODES,
  selectedLocale: 'en',
};

const changed = (state: State, fields: Partial<EditedProduct>): State => ({
  ...state,
  product: { ...state.product, ...fields },
});

const text = (field: 'name' | 'description' | 'detailedDescription') => (state: State, value: string) =>
  changed(state, { [field]: { ...state.product[field], [state.selectedLocale]: value } });

const sections =
  <Payload>(change: (all: EditedSection[], payload: Payload) => EditedSection[]) =>
  (state: State, payload: Payload) =>
    changed(state, { sections: change(state.product.sections, payload) });

/** The handler of an action about the section `id`. */
const section =
  <Payload>(change: (one: EditedSection, payload: Payload, locale: string) => Partial<EditedSection>) =>
  (state: State, payload: Payload & { id: string }) =>
    changed(state, {
      sections: state.product.sections.map((one) =>
        one.id === payload.id ? { ...one, ...change(one, payload, state.selectedLocale) } : one,
      ),
    });

const without = <Entry extends string | { _id: string }>(list: Entry[], entry: Entry) =>
  list.filter((other) => idOf(other) !== idOf(entry));

function toggled<Entry extends string | { _id: string }>(list: Entry[], entry: Entry): Entry[] {
  const others = without(list, entry);
  return others.length < list.length ? others : [...list, entry];
}

type OfInstruction = { instruction: LinkedInstruction };
type OfModel = { model: Pick<CadModelFile, '_id'> };

export const productEditorSlice = slice('product.productEditor', initial, {
  'PRODUCT_EDITOR/RESPONSE_PRODUCT_FOR_EDIT': (state, { product }: Pick<State, 'product'>) => ({
    ...state,
    product,
  }),

  // An answer without its list has failed.
  'PRODUCT_EDITOR/REQUEST_INSTRUCTIONS': (state) => ({ ...state, requestingInstructions: true }),
  'PRODUCT_EDITOR/RESPONSE_INSTRUCTIONS': (
    state,
    { instructions }: Partial<Pick<State, 'instructions'>>,
  ) => ({
    ...state,
    instructions: instructions ?? state.instructions,
    requestingInstructions: false,
    haveInstructionsFailed: !instructions,
  }),
  'PRODUCT_EDITOR/REQUEST_MODELS': (state) => ({ ...state, requestingModels: true }),
  'PRODUCT_EDITOR/RESPONSE_MODELS': (state, { models }: Partial<Pick<State, 'models'>>) => ({
    ...state,
    models: models ?? state.models,
    requestingModels: false,
    haveModelsFailed: !models,
  }),

  'PRODUCT_EDITOR/ADD_AVATAR': (state, { avatar }: { avatar: MediaFile }) => changed(state, { avatar }),
  'PRODUCT_EDITOR/REMOVE_AVATAR': (state) => changed(state, { avatar: null }),
  'PRODUCT_EDITOR/CHANGE_NAME': text('name'),
  'PRODUCT_EDITOR/CHANGE_DESCRIPTION': text('description'),
  'PRODUCT_EDITOR/CHANGE_DETAILED_DESCRIPTION': text('detailedDescription'),

  'PRODUCT_EDITOR/ADD_SECTION': sections((all, { index, id }: { index: number; id: string }) =>
    all.toSpliced(index, 0, bareSection(id)),
  ),
  'PRODUCT_EDITOR/REMOVE_SECTION': sections((all, id: string) => all.filter((one) => one.id !== id)),
  'PRODUCT_EDITOR/DRAG_SECTION': sections<Drop>(afterDrop),
  'PRODUCT_EDITOR/CHANGE_SECTION_NAME': section<{ name: string }>((one, { name }, locale) => ({
    name: { ...one.name, [locale]: name },
  })),
  'PRODUCT_EDITOR/CHANGE_SECTION_DESCRIPTION': section<{ description: string }>(
    (one, { description }, locale) => ({
      description: { ...one.description, [locale]: description },
    }),
  ),
  'PRODUCT_EDITOR/ADD_SECTION_FILE': section<{ file: MediaFile }>(({ files }, { file }) => ({
    files: [...files, file],
  })),
  'PRODUCT_EDITOR/REMOVE_SECTION_FILE': section<{ fileID: string }>(({ files }, { fileID }) => ({
    files: files.filter(({ id }) => id !== fileID),
  })),

  'PRODUCT_EDITOR/ADD_LINK_BUTTON': section<object>((one) => ({
    pendingLinkButtons: [...one.pendingLinkButtons, { label: '', url: '' }],
  })),
  'PRODUCT_EDITOR/REMOVE_LINK_BUTTON': section<{ index: number; direct?: boolean }>(
    (one, { index, direct }) => ({
      linkButtons: direct ? one.linkButtons.toSpliced(index, 1) : one.linkButtons,
      pendingLinkButtons: one.pendingLinkButtons.toSpliced(index, 1),
    }),
  ),
  'PRODUCT_EDITOR/CHANGE_LINK_BUTTON': section<{ index: number } & Partial<LinkButton>>(
    (one, { index, label, url }) => ({
      pendingLinkButtons: one.pendingLinkButtons.map((old, position) =>
        position === index ? { label: label ?? old.label, url: url ?? old.url } : old,
      ),
    }),
  ),
  'PRODUCT_EDITOR/APPLY_LINK_BUTTONS': section<object>((one) => ({ linkButtons: one.pendingLinkButtons })),
  'PRODUCT_EDITOR/DISCARD_LINK_BUTTONS': section<object>((one) => ({ pendingLinkButtons: one.linkButtons })),

  'PRODUCT_EDITOR/CHANGE_SECTION_INSTRUCTIONS': section<OfInstruction>((one, { instruction }) => ({
    pendingInstructions: toggled(one.pendingInstructions, instruction),
  })),
  'PRODUCT_EDITOR/APPLY_SECTION_INSTRUCTIONS': section<object>((one) => ({
    instructions: one.pendingInstructions,
  })),
  'PRODUCT_EDITOR/DISCARD_SECTION_INSTRUCTIONS': section<object>((one) => ({
    pendingInstructions: one.instructions,
  })),
  'PRODUCT_EDITOR/REMOVE_SECTION_INSTRUCTION': section<OfInstruction>((one, { instruction }) => ({
    instructions: without(one.instructions, instruction),
    pendingInstructions: without(one.pendingInstructions, instruction),
  })),

  'PRODUCT_EDITOR/CHANGE_SECTION_MODELS': section<OfModel>((one, { model }) => ({
    pendingModels: toggled(one.pendingModels, model._id),
  })),
  'PRODUCT_EDITOR/APPLY_SECTION_MODELS': section<object>((one) => ({ models: one.pendingModels })),
  'PRODUCT_EDITOR/DISCARD_SECTION_MODELS': section<object>((one) => ({ pendingModels: one.models })),
  'PRODUCT_EDITOR/REMOVE_SECTION_MODEL': section<OfModel>((one, { model }) => ({
    models: without(one.models, model._id),
    pendingModels: without(one.pendingModels, model._id),
  })),

  'PRODUCT_EDITOR/CHANGE_LOCALE': (state, selectedLocale: string) => ({ ...state, selectedLocale }),
  'PRODUCT_EDITOR/CLEAR_STATE': () => initial,
});

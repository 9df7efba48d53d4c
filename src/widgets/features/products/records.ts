import type { MediaFile } from '../../../protocol/files.ts';
import type {
  Category,
  LanguageMap,
  LinkButton,
  LinkedInstruction,
  Product,
  Section,
  WrittenCategory,
  WrittenProduct,
} from '../../../protocol/products.ts';
import { withoutLeftovers } from '../editing/emptiedText.ts';
import { emptyText } from '../editing/localization.ts';
import { publishedTexts } from '../listing/publishedTexts.ts';

/** While a dialog of the editor is open, it changes the pending lists only. */
export interface EditedSection extends Section {
  pendingInstructions: LinkedInstruction[];
  pendingModels: string[];
  pendingLinkButtons: LinkButton[];
}

/** The product in the editor. Its categories are chosen in the category browser. */
export interface EditedProduct extends Omit<WrittenProduct, 'sections' | 'categories'> {
  sections: EditedSection[];
}

/** The category in the editor. Its parent is chosen in the category browser. */
export type EditedCategory = Omit<WrittenCategory, 'parentCategory'>;

export const emptyProduct = (): EditedProduct => ({
  avatar: null,
  name: emptyText(),
  description: emptyText(),
  detailedDescription: emptyText(),
  sections: [],
});

export const emptyCategory = (): EditedCategory => ({ avatar: null, name: emptyText() });

/** The entries of a list, without empty ones. The list itself may be missing. */
export const entriesOf = <Entry>(list: Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter(Boolean) : [];

const textOf = (text: unknown) => (typeof text === 'string' ? text : '');

const readTexts = (map: LanguageMap | undefined): LanguageMap =>
  map && typeof map === 'object'
    ? Object.fromEntries(Object.entries(map).map(([code, text]) => [code, textOf(text)]))
    : {};

const readHtml = (map: LanguageMap | undefined) => withoutLeftovers(readTexts(map));

const readAvatar = (avatar: MediaFile | null | undefined) => (avatar?.id ? avatar : null);

/** The `read…` functions fill in what a stored record lacks, so that no screen stumbles over it. */
export const readCategory = (category: Category): Category => ({
  _id: category._id,
  avatar: readAvatar(category.avatar),
  name: readTexts(category.name),
  parentCategory: category.parentCategory ?? null,
});

export const readInstruction = (instruction: LinkedInstruction): LinkedInstruction => ({
  _id: instruction._id,
  title: publishedTexts(readTexts(instruction.title), instruction.locales),
  description: publishedTexts(readTexts(instruction.description), instruction.locales),
  date: instruction.date,
  avatar: entriesOf(instruction.avatar),
  creator: instruction.creator,
});

/** The id of a linked record, which may be the record itself or its id. */
export const idOf = (entry: string | { _id: string }): string =>
  typeof entry === 'string' ? entry : entry._id;

/** A server may name what a section links by its id only. */
const readSection = (section: Section): Section => ({
  id: section.id,
  name: readTexts(section.name),
  description: readHtml(section.description),
  files: entriesOf(section.files),
  instructions: entriesOf(section.instructions).map((one) => readInstruction({ ...one, _id: idOf(one) })),
  models: entriesOf(section.models).map(idOf),
  linkButtons: entriesOf(section.linkButtons).map(({ label, url }) => ({
    label: textOf(label),
    url: textOf(url),
  })),
});

export const readProduct = (product: Product): Product => ({
  _id: product._id,
  avatar: readAvatar(product.avatar),
  name: readTexts(product.name),
  description: readTexts(product.description),
  detailedDescription: readHtml(product.detailedDescription),
  sections: entriesOf(product.sections).map(readSection),
  categories: entriesOf(product.categories).map(readCategory),
});

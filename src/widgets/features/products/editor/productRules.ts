import type {
  LinkedInstruction,
  Product,
  Section,
  WrittenProduct,
  WrittenSection,
} from '../../../../protocol/products.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { TextKey } from '../../../app/translations.ts';
import { withoutLeftovers } from '../../editing/emptiedText.ts';
import { withAllCodes, isWritten } from '../../editing/localization.ts';
import { isValidLinkButton } from '../linkRule.ts';
import { emptyProduct, idOf, type EditedProduct, type EditedSection } from '../records.ts';

/** A section with nothing in it but its texts. */
export const bareSection = (
  id: string,
  { name = {}, description = {} }: Partial<Section> = {},
): EditedSection => ({
  id,
  name: withAllCodes(name),
  description: withAllCodes(description),
  files: [],
  instructions: [],
  pendingInstructions: [],
  models: [],
  pendingModels: [],
  linkButtons: [],
  pendingLinkButtons: [],
});

/** What the form has of a product: the instructions that it links to are records, the other links ids. */
export type ShownProduct = Omit<Product, '_id' | 'categories'> & { categories: string[] };

const textsOf = ({
  name,
  description,
  detailedDescription,
}: Pick<Product, 'name' | 'description' | 'detailedDescription'>) => ({
  name: withAllCodes(name),
  description: withAllCodes(description),
  detailedDescription: withoutLeftovers(withAllCodes(detailedDescription)),
});

/** What has not changed since the last key press stays the same object. */
function remembered<From extends object, Read>(read: (from: From) => Read): (from: From) => Read {
  const known = new WeakMap<From, Read>();
  return (from) => {
    const answer = known.get(from) ?? read(from);
    known.set(from, answer);
    return answer;
  };
}

/**
 * Those that are being typed count, too: a call may close their dialog before the answer. A half one may be a known link
 * that is being changed, so none of these goes then.
 */
function linksOf({
  linkButtons,
  pendingLinkButtons = linkButtons,
}: Pick<Section, 'linkButtons'> & Partial<Pick<EditedSection, 'pendingLinkButtons'>>) {
  const whole = pendingLinkButtons.filter((link) => linkButtons.includes(link) || isValidLinkButton(link));
  return whole.length < pendingLinkButtons.length ? [...new Set([...linkButtons, ...whole])] : whole;
}

/** What is written of a product, with the ids of all that it links to. `tell` gets the records of instructions. */
export function createProductWriter(tell: (linked: LinkedInstruction) => void) {
  const writeSection = remembered((section: Section | WrittenSection): WrittenSection => ({
    id: section.id,
    name: withAllCodes(section.name),
    description: withoutLeftovers(withAllCodes(section.description)),
    files: section.files,
    instructions: section.instructions.map((linked) => {
      if (typeof linked !== 'string') tell(linked);
      return idOf(linked);
    }),
    models: section.models,
    linkButtons: linksOf(section),
  }));
  return remembered(
    ({ avatar, sections, categories, ...texts }: ShownProduct | WrittenProduct): WrittenProduct => ({
      avatar,
      ...textsOf(texts),
      sections: sections.map(writeSection),
      categories,
    }),
  );
}

const untitled = (_id: string): LinkedInstruction => ({
  _id,
  title: {},
  description: {},
  date: '',
  avatar: [],
});

/** `known` are the records of the instructions that it links to. */
export const editedOf = (
  content: Omit<WrittenProduct, 'categories'>,
  known: ReadonlyMap<string, LinkedInstruction>,
): EditedProduct => ({
  ...content,
  sections: content.sections.map((section) => {
    const instructions = section.instructions.map((id) => known.get(id) ?? untitled(id));
    return {
      ...section,
      instructions,
      pendingInstructions: instructions,
      pendingModels: section.models,
      pendingLinkButtons: section.linkButtons,
    };
  }),
});

const marksOf = ({
  avatar,
  name,
  description,
  sections,
}: Pick<Product | WrittenProduct, 'avatar' | 'name' | 'description' | 'sections'>) => ({
  icon: avatar?.id,
  name: withAllCodes(name),
  description: withAllCodes(description),
  // The client makes these ids, and none twice.
  sections: sections.map(({ id }) => id),
});

/** Whether the new product `content` has become this one. A server may tidy up the longer texts. */
export const isMadeOf = (product: Product, content: WrittenProduct): boolean =>
  isSame(marksOf(product), marksOf(content));

/** Whether a section holds something, also in a language that isn't shown. */
export const holdsSomething = ({
  name,
  description,
  files,
  instructions,
  models,
  linkButtons,
}: Section): boolean =>
  isWritten(name) ||
  isWritten(withoutLeftovers(description)) ||
  [files, instructions, models, linkButtons].some((list) => list.length > 0);

export interface CopyOptions {
  copyProductBase?: boolean;
  copySections?: boolean;
  copyCategory?: boolean;
}

/** Texts only: a copy shares no file with its source, which could delete it. */
export const copyOf = (source: Product, options: CopyOptions, newId: () => string): EditedProduct => ({
  ...emptyProduct(),
  ...(options.copyProductBase && textsOf(source)),
  sections: options.copySections ? source.sections.map((section) => bareSection(newId(), section)) : [],
});

export function faultOf({ name, sections }: EditedProduct): TextKey | undefined {
  if (!isWritten(name)) return 'products.productEditor.popup.submit.noTitle';
  if (!sections.every((section) => isWritten(section.name)))
    return 'products.productEditor.popup.submit.noSectionTitle';
  return undefined;
}

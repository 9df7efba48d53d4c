import type { Product, Section } from '../../../../protocol/products.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { TextKey } from '../../../app/translations.ts';
import { withoutLeftovers } from '../../editing/emptiedText.ts';
import { withAllCodes, hasText } from '../../editing/localization.ts';
import { emptyProduct, type EditedProduct, type EditedSection } from '../records.ts';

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

/** What is stored of a product, its categories as ids. */
export type ProductContent = Omit<Product, '_id' | 'categories'> & { categories: string[] };

const textsOf = ({
  name,
  description,
  detailedDescription,
}: Pick<Product, 'name' | 'description' | 'detailedDescription'>) => ({
  name: withAllCodes(name),
  description: withAllCodes(description),
  detailedDescription: withoutLeftovers(withAllCodes(detailedDescription)),
});

const sectionOf = ({
  id,
  name,
  description,
  files,
  instructions,
  models,
  linkButtons,
}: Section): Section => ({
  id,
  name: withAllCodes(name),
  description: withoutLeftovers(withAllCodes(description)),
  files,
  instructions,
  models,
  linkButtons,
});

export const contentOf = (
  { avatar, sections, categories, ...texts }: ProductContent,
  readSection = sectionOf,
): ProductContent => ({
  avatar,
  ...textsOf(texts),
  sections: sections.map((section) => readSection(section)),
  categories,
});

/** Reads the content out of the editor after each key press: what has not changed stays the same object. */
export function createContentReader() {
  const sections = new WeakMap<Section, Section>();
  function readSection(section: Section): Section {
    const known = sections.get(section) ?? sectionOf(section);
    sections.set(section, known);
    return known;
  }
  let latest: { product: EditedProduct; categories: string[]; content: ProductContent } | undefined;
  return (product: EditedProduct, categories: string[]): ProductContent => {
    if (latest?.product !== product || latest.categories !== categories)
      latest = { product, categories, content: contentOf({ ...product, categories }, readSection) };
    return latest.content;
  };
}

export const editedOf = (content: Omit<ProductContent, 'categories'>): EditedProduct => ({
  ...content,
  sections: content.sections.map((section) => ({
    ...section,
    pendingInstructions: section.instructions,
    pendingModels: section.models,
    pendingLinkButtons: section.linkButtons,
  })),
});

const marksOf = ({
  avatar,
  name,
  description,
  sections,
}: Pick<Product, 'avatar' | 'name' | 'description' | 'sections'>) => ({
  icon: avatar?.id,
  name: withAllCodes(name),
  description: withAllCodes(description),
  // Made by the client, and never twice.
  sections: sections.map(({ id }) => id),
});

/** Whether the new product `content` has become this one. A server may tidy up the longer texts. */
export const isMadeOf = (product: Product, content: ProductContent): boolean =>
  isSame(marksOf(product), marksOf(content));

/** Also in a language that isn't shown. */
export const holdsSomething = ({
  name,
  description,
  files,
  instructions,
  models,
  linkButtons,
}: Section): boolean =>
  hasText(name) ||
  hasText(withoutLeftovers(description)) ||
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
  if (!hasText(name)) return 'products.productEditor.popup.submit.noTitle';
  if (!sections.every((section) => hasText(section.name)))
    return 'products.productEditor.popup.submit.noSectionTitle';
  return undefined;
}

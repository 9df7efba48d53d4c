import type { Product, Section } from '../../../../protocol/products.ts';
import type { TextKey } from '../../../app/translations.ts';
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

const textsOf = ({ name, description, detailedDescription }: Product) => ({
  name: withAllCodes(name),
  description: withAllCodes(description),
  detailedDescription: withAllCodes(detailedDescription),
});

export const formOf = (product: Product): EditedProduct => ({
  ...product,
  ...textsOf(product),
  sections: product.sections.map((section) => ({
    ...section,
    name: withAllCodes(section.name),
    description: withAllCodes(section.description),
    pendingInstructions: section.instructions,
    pendingModels: section.models,
    pendingLinkButtons: section.linkButtons,
  })),
});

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

import type { ReactNode } from 'react';

import type { LanguageMap, Section } from '../../../../protocol/products.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import type { TextKey, TextTable } from '../../../app/translations.ts';
import { inLanguage } from '../../editing/FieldConflicts.tsx';

/** What the forms call the fields of products, their sections and categories. */
const FIELDS: Record<string, TextKey> = {
  avatar: 'reusable.editor.image',
  name: 'products.productEditor.input.title',
  description: 'products.productEditor.input.shortDescription',
  detailedDescription: 'products.productEditor.input.description',
  parentCategory: 'products.catalog.popup.decision.category',
};
const SECTION_FIELDS: Record<string, TextKey> = {
  name: 'products.productEditor.sections.input.title',
  description: 'products.productEditor.sections.input.description',
  linkButtons: 'products.productEditor.sections.linkButtons',
};

/** `titleOf` tells the title of a section. */
export function fieldName(path: string[], t: TextTable, titleOf: (id: string) => string): string {
  if (path[0] === 'sections') {
    const [, id = '', field, language] = path;
    if (field === undefined) return titleOf(id);
    return `${titleOf(id)} – ${inLanguage(SECTION_FIELDS[field], language, t)}`;
  }
  const [field = '', language] = path;
  return inLanguage(FIELDS[field], language, t);
}

interface Drawing {
  server: string;
  titleOf(id: string): string;
  getTranslation(texts: LanguageMap): string;
}

const isHtml = ([field, , ofSection]: string[]) =>
  field === 'detailedDescription' || (field === 'sections' && ofSection === 'description');

/** `titleOf` tells the title of a category. */
export function drawField(
  path: string[],
  value: unknown,
  { server, titleOf, getTranslation }: Drawing,
): ReactNode {
  if (!value) return undefined;
  if (path[0] === 'sections' && path.length === 2)
    return <StoredHtml html={getTranslation((value as Section).description)} />;
  if (Array.isArray(value)) return value.map(({ label, url }) => `${label}: ${url}`).join('\n');
  if (typeof value === 'object')
    return <img src={fileAddress(server, String(Reflect.get(value, 'id')))} alt="" />;
  if (path[0] === 'parentCategory') return titleOf(String(value));
  return isHtml(path) ? <StoredHtml html={String(value)} /> : String(value);
}

import type { FileConfig } from '../../protocol/files.ts';

const MEGABYTE = 1024 * 1024;

/** Browsers know no type for these. */
const TYPES_BY_ENDING: Record<string, string> = {
  stp: 'application/STEP',
  step: 'application/STEP',
  glb: 'model/gltf-binary',
};

type Rules = FileConfig | null;
type NamedFile = Pick<File, 'name' | 'type'>;

type Category = Extract<FileConfig[string], object>;

const isCategory = (entry: unknown): entry is Category =>
  typeof entry === 'object' && entry !== null && 'mimeTypes' in entry;
const categories = (rules: Rules) => Object.values(rules ?? {}).filter(isCategory);

const categoryNamed = (rules: Rules, name: string) => {
  const entry = rules && Object.hasOwn(rules, name) && rules[name];
  return isCategory(entry) ? entry : undefined;
};

/** The types of a category; nothing for one that the server doesn't have. */
export const mimeTypesOf = (rules: Rules, category: string): string[] | undefined =>
  categoryNamed(rules, category)?.mimeTypes;

export const allMimeTypes = (rules: Rules): string[] =>
  categories(rules).flatMap(({ mimeTypes }) => mimeTypes);

/** What follows the last dot; all of a name that has none. */
export function getFileExtension({ name, filename }: { name?: string; filename?: string }): string {
  const whole = name || filename || '';
  return whole.slice(whole.lastIndexOf('.') + 1);
}

/** The file's own MIME type, or what its name tells. */
export function mimeTypeOf({ name, type }: NamedFile): string | undefined {
  const byName = TYPES_BY_ENDING[getFileExtension({ name }).toLowerCase()];
  // Phones call what they don't know a stream of bytes, and browsers write every type in small letters.
  const saysNoMore = ['', 'application/octet-stream', byName?.toLowerCase()].includes(type);
  return (saysNoMore && byName) || type || undefined;
}

/** The file types for the system's file dialog, which greys out the files whose type it doesn't know. */
export const acceptedFiles = (types: readonly string[]): string =>
  [
    ...types,
    ...Object.keys(TYPES_BY_ENDING)
      .filter((ending) => types.includes(TYPES_BY_ENDING[ending]!))
      .map((ending) => `.${ending}`),
  ].join(',');

/** The wanted types that the server takes. */
export const getSupportedMimeTypes = (rules: Rules, wanted: readonly string[]): string[] =>
  wanted.filter((type) => allMimeTypes(rules).includes(type));

/** The limit of a MIME type or a category, in megabytes. */
export function maxFileSizeByType(rules: Rules, type: string): number {
  const category =
    categoryNamed(rules, type) ?? categories(rules).find(({ mimeTypes }) => mimeTypes.includes(type));
  return Number(category?.maxSize) || getMaxFileSize(rules);
}

/** The largest limit among the categories; without any named, the limit of every file. */
export const getMaxFileSize = (rules: Rules, names?: readonly string[]): number =>
  names
    ? Math.max(0, ...names.map((name) => maxFileSizeByType(rules, name)))
    : Number(rules?.maxFileSize) || 0;

/** How large this file may be: the smaller of the two limits. */
export const limitOf = (rules: Rules, file: NamedFile): number =>
  Math.max(0, Math.min(getMaxFileSize(rules), maxFileSizeByType(rules, mimeTypeOf(file) ?? '')));

/** Within the limit of every file and of its own type. An empty file never is. */
export const isValidFileSize = (rules: Rules, file: NamedFile & Pick<File, 'size'>): boolean =>
  Boolean(mimeTypeOf(file)) && file.size > 0 && file.size / MEGABYTE <= limitOf(rules, file);

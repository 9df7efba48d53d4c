import type { FileConfig } from '../protocol/files.ts';

const MEGABYTE = 1024 * 1024;

/** Browsers know no type for these. */
const TYPES_BY_ENDING: Record<string, string> = {
  stp: 'application/STEP',
  step: 'application/STEP',
  glb: 'model/gltf-binary',
};

type Rules = FileConfig | null;
type NamedFile = Pick<File, 'name' | 'type'>;

type Category = Exclude<FileConfig[string], number>;

const isCategory = (entry: unknown): entry is Category =>
  typeof entry === 'object' && entry !== null && 'mimeTypes' in entry;
const categories = (rules: Rules) => Object.values(rules ?? {}).filter(isCategory);

/** The file's own MIME type, or what its name tells. */
export const mimeTypeOf = ({ name, type }: NamedFile): string | undefined =>
  type || TYPES_BY_ENDING[name.slice(name.lastIndexOf('.') + 1).toLowerCase()];

/** For the system's file dialog, which greys out the files whose type it doesn't know. */
export const acceptedFiles = (types: readonly string[]): string =>
  [
    ...types,
    ...Object.keys(TYPES_BY_ENDING)
      .filter((ending) => types.includes(TYPES_BY_ENDING[ending]!))
      .map((ending) => `.${ending}`),
  ].join(',');

/** Those of the types that the server takes. */
export const getSupportedMimeTypes = (rules: Rules, wanted: readonly string[]): string[] =>
  wanted.filter((type) => categories(rules).some(({ mimeTypes }) => mimeTypes.includes(type)));

/** The limit of a MIME type or a category, in megabytes. */
export function maxFileSizeByType(rules: Rules, type: string): number {
  if (!rules) return 0;
  const named = Object.hasOwn(rules, type) ? rules[type] : undefined;
  const category = isCategory(named)
    ? named
    : categories(rules).find(({ mimeTypes }) => mimeTypes.includes(type));
  return category?.maxSize ?? rules.maxFileSize ?? 0;
}

/** Within the limit of every file and of its own type. An empty file never is. */
export function isValidFileSize(rules: Rules, file: NamedFile & Pick<File, 'size'>): boolean {
  const type = mimeTypeOf(file);
  if (!type || !rules?.maxFileSize) return false;
  const size = file.size / MEGABYTE;
  return size > 0 && size <= rules.maxFileSize && size <= maxFileSizeByType(rules, type);
}

import type { FileConfig, UploadRefusal } from '../../../../protocol/files.ts';
import {
  getMaxFileSize,
  isValidFileSize,
  mimeTypeOf,
  mimeTypesOf,
} from '../../../../shared/rules/uploadRules.ts';

/** In megabytes: what an upload area takes when the server names no limit. */
const USUAL_LIMIT = 5;

export type Chosen = Pick<File, 'name' | 'type' | 'size'>;

/** The types of the categories; nothing when the server lacks one of them. */
export function acceptedTypes(rules: FileConfig, categories: readonly string[]): string[] | undefined {
  const lists = categories.map((name) => mimeTypesOf(rules, name.toLowerCase()));
  return lists.includes(undefined) ? undefined : lists.flatMap((list) => list ?? []);
}

/** Why an upload area doesn't send a file. One without a type of its own is left for the server to judge. */
export function refusalOf(
  file: Chosen,
  rules: FileConfig,
  categories: readonly string[],
): UploadRefusal | 'TOO_LARGE_FOR_AREA' | undefined {
  const type = mimeTypeOf(file) ?? '';
  const isAccepted = file.type ? acceptedTypes(rules, categories)?.includes(type) : type;
  if (!isAccepted) return 'INVALID_FILE_TYPE';
  if (!isValidFileSize(rules, file)) return 'FILE_SIZE_EXCEEDED';
  const limit =
    getMaxFileSize(
      rules,
      categories.map((name) => name.toLowerCase()),
    ) || USUAL_LIMIT;
  return file.size > limit * 1024 * 1024 ? 'TOO_LARGE_FOR_AREA' : undefined;
}

/**
 * The targets of a drop in the order in which they are tried, each with its list on the server and the dialog that
 * shows it.
 */
const DROP_TARGETS = [
  {
    category: 'images',
    list: 'GET /api/files/photos',
    dialog: 'FILE_MANAGER',
    params: { openView: 'photos' },
  },
  {
    category: 'videos',
    list: 'GET /api/files/videos',
    dialog: 'FILE_MANAGER',
    params: { openView: 'videos' },
  },
  {
    category: 'documents',
    list: 'GET /api/files/documents',
    dialog: 'FILE_MANAGER',
    params: { openView: 'documents' },
  },
  { category: 'models', list: 'GET /api/cadModels/models', dialog: 'CAD_MANAGER', params: undefined },
] as const;

export type FileList = (typeof DROP_TARGETS)[number]['list'];

/** Where a file belongs that was dropped on the page. */
export function dropTargetOf(
  rules: FileConfig | null,
  { name = '', type }: Pick<File, 'type'> & { name?: string },
) {
  const found = mimeTypeOf({ name, type })?.toLowerCase();
  return DROP_TARGETS.find(
    ({ category }) => found && mimeTypesOf(rules, category)?.join(',').toLowerCase().includes(found),
  );
}

/** A header holds plain letters only, and a quotation mark would end the name. */
export const dispositionOf = ({ name }: Pick<File, 'name'>) =>
  `form-data; name="fieldName"; filename="${name.replace(/[^ -~]|["\\]/gu, encodeURIComponent)}"`;

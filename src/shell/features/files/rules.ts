import type { FileRecord } from '../../../protocol/files.ts';
import { fileAddress } from '../../../ui/files/mediaFile.ts';

export { isOwn, newestFirst } from '../../../shared/rules/fileRecords.ts';

export type FileKind = 'image' | 'video' | 'pdf';

export function kindOf({ contentType }: Partial<Pick<FileRecord, 'contentType'>>): FileKind | undefined {
  if (contentType?.includes('image')) return 'image';
  if (contentType?.includes('video')) return 'video';
  return contentType === 'application/pdf' ? 'pdf' : undefined;
}

/** In the lists of a call, a thumbnail is a record of its own. */
const isThumbnail = ({ filename }: FileRecord) => Boolean(filename?.includes('thumb'));

/**
 * A photo may be named "thumb screw", and is still none. One without a smaller picture comes twice, the second time as its
 * own thumbnail.
 */
export const thumbnailsIn = <Entry extends FileRecord>(files: readonly Entry[]): Entry[] => {
  const bases = new Set(files.map(({ metadata }) => metadata?.baseFile));
  return files.filter((file) => isThumbnail(file) && (file.metadata?.baseFile || !bases.has(file._id)));
};

/** The photo that a thumbnail shows, if it is among `photos`; else the record itself. */
export const baseOf = <Entry extends FileRecord>(file: Entry, photos: readonly Entry[]): Entry =>
  (kindOf(file) === 'image' && photos.find(({ _id }) => _id === file.metadata?.baseFile)) || file;

/** Where the small picture of a file is; nothing when it has none. */
export function getThumbnailUrl(file: FileRecord, server: string): string | undefined {
  const { thumbnail } = file.metadata ?? {};
  if (thumbnail && typeof thumbnail === 'string') {
    return thumbnail.startsWith('data:image/') ? thumbnail : fileAddress(server, thumbnail);
  }
  return kindOf(file) === 'image' && isThumbnail(file) ? fileAddress(server, file._id) : undefined;
}

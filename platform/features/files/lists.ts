import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createFileAccess, isOwnOrShared } from './fileAccess.ts';
import { createFileStore, thumbnailName } from './fileStore.ts';
import { categoryOf } from './transfer.ts';

type Kind = 'images' | 'videos' | 'documents';

function kindOf({ contentType }: FileRecord): Kind | undefined {
  if (contentType.startsWith('image/')) return 'images';
  if (contentType.startsWith('video/')) return 'videos';
  return categoryOf(contentType) === 'models' ? undefined : 'documents';
}

const byAge = (one: FileRecord, other: FileRecord) =>
  Date.parse(one.uploadDate ?? '') - Date.parse(other.uploadDate ?? '');

/** The files that people keep for themselves and in their calls, oldest first. */
export function createFileLists({ service }: Pick<Platform, 'service'>) {
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);

  const list = (kind: Kind, fits: (file: FileRecord) => boolean) =>
    fileStore
      .all()
      .filter((file) => kindOf(file) === kind && !file.metadata?.baseFile && !file.metadata?.sendFile)
      .filter((file) => fits(file) && !access.isKept(file))
      .toSorted(byAge);

  /** A picture that has no smaller one stands for its own thumbnail. */
  function thumbnailOf(picture: FileRecord): FileRecord {
    const { thumbnail, ...metadata } = picture.metadata ?? {};
    const { _id, contentType } = fileStore.get(thumbnail ?? '') ?? picture;
    const filename = thumbnailName(picture);
    return { ...picture, _id, filename, contentType, metadata: { ...metadata, baseFile: picture._id } };
  }

  return {
    ofUser: (user: StoredUser, kind: Kind) => list(kind, (file) => isOwnOrShared(file, user)),
    ofCall: (callID: string, kind: Kind) => list(kind, ({ metadata }) => metadata?.callID === callID),
    withThumbnails: (pictures: FileRecord[]) =>
      pictures.flatMap((picture) => [picture, thumbnailOf(picture)]),
  };
}

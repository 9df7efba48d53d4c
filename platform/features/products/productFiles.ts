import type { FileRecord, MediaFile } from '../../../src/protocol/files.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { hasFeature } from '../../core/request.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createFormerFiles } from '../files/formerFiles.ts';
import { openCategories, openProducts } from './table.ts';

/** A product or a category. */
interface Holder {
  avatar: MediaFile | null;
  sections?: { files: MediaFile[] }[];
}

/** What people open when they read it. */
const documentsOf = (product?: Pick<Holder, 'sections'>) =>
  (product?.sections ?? []).flatMap(({ files }) => files).map(({ id }) => id);

/** Uploaded for a product or a category. No other file goes with one, whatever ids it names. */
const isProductFile = ({ metadata = {} }: FileRecord) => 'productId' in metadata;

const fileIdsOf = ({ avatar, ...holder }: Holder) => [...(avatar ? [avatar.id] : []), ...documentsOf(holder)];

/** The catalogue's files belong to all who care for it, not to the person who uploaded them. */
export function createProductFiles({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const formerFiles = service(createFormerFiles);
  const tables = [openProducts(records), openCategories(records)];

  const namedFiles = () => new Set(tables.flatMap((table): Holder[] => table.all()).flatMap(fileIdsOf));

  access.keep({
    holds: isProductFile,
    mayDelete: ({ _id }, user) =>
      !namedFiles().has(_id) && (hasFeature(records, user, 'PRODUCTS_CARE') || undefined),
  });

  return {
    /** Ends the request where the record newly names somebody's own files. */
    check(written: Holder, { _id: author }: StoredUser, before?: Holder) {
      const named = before && fileIdsOf(before);
      access.checkNames({ author, ids: fileIdsOf(written), before: named, isMeant: isProductFile });
    },
    /** Has to be called after a product was stored. */
    follow: (after: Holder, before?: Holder) => formerFiles.follow(documentsOf(before), documentsOf(after)),
    /** Deletes the files of records that are gone, unless another record names them, too. */
    async removeFilesOf(gone: Holder[]) {
      const stillNamed = namedFiles();
      const own = gone
        .flatMap(fileIdsOf)
        .flatMap((id) => fileStore.get(id) ?? [])
        .filter((file) => isProductFile(file) && !stillNamed.has(file._id));
      formerFiles.follow(gone.flatMap(documentsOf), []);
      for (const { _id } of own) await formerFiles.remove(_id);
    },
  };
}

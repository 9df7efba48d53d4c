import type { MediaFile } from '../../../../protocol/files.ts';
import type { ProductServer } from '../productServer.ts';

/** A file is on the server from its upload on, so a form has to delete those that nothing will name. */
export function createFormFiles(
  { deleteFile, deleteReplaced }: Pick<ProductServer, 'deleteFile' | 'deleteReplaced'>,
  logger: { error(error: unknown): void },
) {
  return {
    /** Uploads that no stored record names. */
    drop(files: MediaFile[]): void {
      for (const { id } of files) deleteFile(id).catch(logger.error);
    },
    /** What a record named until its update. */
    dropReplaced(files: MediaFile[]): void {
      for (const { id } of files) deleteReplaced(id).catch(logger.error);
    },
    /** False when the file is still there. */
    async dropAndWait({ id }: MediaFile): Promise<boolean> {
      try {
        await deleteFile(id);
        return true;
      } catch (error) {
        logger.error(error);
        return false;
      }
    },
  };
}

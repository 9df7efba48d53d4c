import type { MediaFile } from '../../../../protocol/files.ts';
import type { ProductServer } from '../productServer.ts';

/** A file is on the server from its upload on, so a form has to delete those that nothing will name. */
export function createFormFiles(
  { deleteFile }: Pick<ProductServer, 'deleteFile'>,
  logger: { error(error: unknown): void },
) {
  return {
    /** Those that no stored record names, or none any more. */
    drop(files: MediaFile[]): void {
      for (const { id } of files) deleteFile(id).catch(logger.error);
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

import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import type { Conference } from '../calls/conference/memory.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';

/** The files that members opened to their call, for as long as it runs. */
export function createSharedFiles({ service }: Pick<Platform, 'service'>) {
  const conferences = service(createConferences);
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);

  return {
    /** False for a file that isn't there, or not for this user. */
    share(conference: Conference, id: string, user: StoredUser): boolean {
      const file = fileStore.get(id);
      if (!file || !access.mayRead(file, user)) return false;
      conferences.shareFile(conference, id);
      return true;
    },
    find: ({ memory }: Conference, id: string) =>
      memory.sharedFiles.has(id) ? fileStore.get(id) : undefined,
  };
}

import { createPhotoStore } from '../../../shared/requests/photoStore.ts';
import type { Shell } from '../../core/shell.ts';

/** A picture that waits for the line is dropped with its person's sign-in, and never stored in the next one's name. */
export function createStoreOnce({
  auth,
  http,
  line,
  ofSignIn,
}: Pick<Shell, 'auth' | 'http' | 'line' | 'ofSignIn'>): ReturnType<typeof createPhotoStore> {
  const store = createPhotoStore({
    line,
    me: () => auth.getCurrentUser()._id,
    list: (signal) => http.call('GET /api/files/photos', { signal }),
    get: (id, signal) => http.call('GET /api/files/get/:id', { id, isFile: true, signal }),
  });
  return (picture, send, signal) => {
    const { life } = ofSignIn();
    return store(picture, send, signal ? AbortSignal.any([life, signal]) : life);
  };
}

import { createPhotoStore } from '../../../shared/requests/photoStore.ts';
import type { Shell } from '../../core/shell.ts';

export const createStoreOnce = ({ auth, http, line }: Pick<Shell, 'auth' | 'http' | 'line'>) =>
  createPhotoStore({
    line,
    me: () => auth.getCurrentUser()._id,
    list: (signal) => http.call('GET /api/files/photos', { signal }),
    get: (id, signal) => http.call('GET /api/files/get/:id', { id, isFile: true, signal }),
  });

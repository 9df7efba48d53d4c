/*
 * Tells a client which kinds of file it may upload and how large each may be. The answer is one
 * constant for each caller: the route calls `signedIn` first, but uses nothing of its result.
 */
import type { ApiFamily } from './api.ts';
import { signedIn } from './request.ts';

/** Which files may be uploaded; sizes in megabytes. */
const UPLOAD_RULES = {
  images: { mimeTypes: ['image/jpeg', 'image/jpg', 'image/png', 'image/gif', 'image/webp'], maxSize: 20 },
  videos: { mimeTypes: ['video/mp4', 'video/webm', 'video/quicktime'], maxSize: 200 },
  audios: { mimeTypes: ['audio/mpeg', 'audio/mp4', 'audio/ogg', 'audio/webm', 'audio/wav'], maxSize: 50 },
  documents: { mimeTypes: ['application/pdf'], maxSize: 50 },
  models: { mimeTypes: ['application/STEP', 'model/gltf-binary'], maxSize: 200 },
  maxFileSize: 200,
};

export const files: ApiFamily = (api, platform) => {
  api.get('/api/files/config', (c) => {
    signedIn(c, platform);
    return c.json(UPLOAD_RULES);
  });
};

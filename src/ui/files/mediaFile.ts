import type { FileRecord, MediaFile } from '../../protocol/files.ts';

export const fileAddress = (server: string, id: string) =>
  `${server}/api/files/get/${encodeURIComponent(id)}`;

/** What editors keep of an uploaded file. */
export const toMediaFile = (
  { _id, filename, contentType, metadata }: FileRecord,
  size: Pick<MediaFile, 'width' | 'height'>,
): MediaFile => ({
  id: _id,
  thumbnailId: metadata?.thumbnail ?? undefined,
  fileType: contentType.replace(/\/.*/, ''),
  name: filename,
  ...size,
});

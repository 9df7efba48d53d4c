import { fileAddress } from '../files/mediaFile.ts';

/** A file to look at: a `MediaFile`, a `FileRecord`, or one with an address of its own. */
export interface MediaItem {
  id?: string;
  _id?: string;
  /** "image", "video" or "application", which is always a PDF. */
  fileType?: string;
  contentType?: string;
  customSrc?: string;
  name?: string;
  filename?: string;
}

export const readItem = (item: MediaItem, server: string) => ({
  kind: item.fileType ?? item.contentType?.split('/')[0],
  // Records come from others, and may have more fields than they should. What this page holds itself is no address.
  src: ['blob:', `${server}/`].some((start) => item.customSrc?.startsWith(start))
    ? item.customSrc!
    : fileAddress(server, item.id ?? item._id ?? ''),
  name: item.name ?? item.filename ?? '',
});

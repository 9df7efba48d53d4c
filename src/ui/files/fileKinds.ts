import type { MediaFile } from '../../protocol/files.ts';

/** The files that lists show, in this order, with their words; the last three can also be spoken. */
export const fileKinds = [
  {
    fileType: 'image',
    title: 'instructions.run.step.files.image',
    open: 'instructions.run.step.annyang.files.image.open',
    next: 'instructions.run.step.button.nextPicture',
    previous: 'instructions.run.step.button.previousPicture',
  },
  {
    fileType: 'video',
    title: 'instructions.run.step.files.video',
    open: 'instructions.run.step.annyang.files.video.open',
    next: 'instructions.run.step.button.nextVideo',
    previous: 'instructions.run.step.button.previousVideo',
  },
  {
    fileType: 'application',
    title: 'instructions.run.step.files.pdf',
    open: 'instructions.run.step.annyang.files.pdf.open',
    next: 'instructions.run.step.button.nextApplication',
    previous: 'instructions.run.step.button.previousApplication',
  },
] as const;

export type FileKind = (typeof fileKinds)[number];

/** The picture that stands for a file, by its address; nothing for a document, and for a video that has none. */
export function previewOf({ id, thumbnailId, fileType }: MediaFile, addressOf: (id: string) => string) {
  if (fileType === 'image') return addressOf(thumbnailId || id);
  if (fileType !== 'video' || !thumbnailId) return undefined;
  // A record may name any address: only a picture that it holds itself is taken as it is.
  return thumbnailId.startsWith('data:image/') ? thumbnailId : addressOf(thumbnailId);
}

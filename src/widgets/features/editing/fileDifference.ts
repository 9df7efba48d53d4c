import type { MediaFile } from '../../../protocol/files.ts';

const missingIn = (others: MediaFile[], files: MediaFile[]) =>
  files.filter(({ id }) => !others.some((other) => other.id === id));

export const fileDifference = (now: MediaFile[], before: MediaFile[]) => ({
  addedFiles: missingIn(before, now),
  removedFiles: missingIn(now, before),
});

import type { FileRecord } from '../../protocol/files.ts';

export const isOwn = ({ metadata }: FileRecord, userID: string | undefined) =>
  userID !== undefined && String(metadata?.owner) === userID;

const timeOf = ({ uploadDate }: FileRecord) => Date.parse(uploadDate ?? '') || 0;

export const newestFirst = <Entry extends FileRecord>(files: readonly Entry[]) =>
  files.toSorted((one, other) => timeOf(other) - timeOf(one));

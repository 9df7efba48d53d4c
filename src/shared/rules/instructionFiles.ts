import type { MediaFile } from '../../protocol/files.ts';
import type { EditedInstruction } from '../../protocol/instructions.ts';

/** The title image, then the files of every step. */
export const filesOf = ({ avatar, steps }: Pick<EditedInstruction, 'avatar' | 'steps'>): MediaFile[] => [
  ...avatar.slice(0, 1),
  ...steps.flatMap(({ files }) => files),
];

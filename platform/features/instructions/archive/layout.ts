import type { MediaFile } from '../../../../src/protocol/files.ts';
import type { InstructionContent } from '../table.ts';

/** Holds the instruction and, in `contentTypes`, the type of each of its files by id. */
export const RECORD_ENTRY = 'instruction.json';

/** The folder that holds one file, under any name. */
export const folderOf = (id: string) => `files/${id}/`;

/** The instruction with other files in place of its own; one that has no replacement is left out. */
export function withFiles<Content extends InstructionContent>(
  content: Content,
  replace: (file: MediaFile) => MediaFile | undefined,
): Content {
  const replaced = (files: MediaFile[]) => files.flatMap((file) => replace(file) ?? []);
  const steps = content.steps.map((step) => {
    const embedded = step.files.find(({ id }) => id === step.inlineFile);
    const inlineFile = (embedded && replace(embedded)?.id) ?? '';
    const inlineFilePageRange = inlineFile ? step.inlineFilePageRange : [];
    return { ...step, files: replaced(step.files), inlineFile, inlineFilePageRange };
  });
  return { ...content, avatar: replaced(content.avatar), steps };
}

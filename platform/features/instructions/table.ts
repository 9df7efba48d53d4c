import type { EditedInstruction, Instruction } from '../../../src/protocol/instructions.ts';
import { filesOf } from '../../../src/shared/rules/instructionFiles.ts';
import type { Records } from '../../core/records.ts';

export type Sharing = Pick<EditedInstruction, 'sharedWithUsers' | 'sharedWithTeams'>;

/** What rights and links go by. It is kept apart, for steps with pictures are large. */
export interface InstructionHead extends Sharing, Required<Pick<Instruction, 'productReferences'>> {
  _id: string;
  /** Empty once the author has left and nobody could follow them yet. */
  creator: string;
  /** The teams of that author. */
  formerTeams?: string[];
  date: string;
  /** Ids of all that it names. */
  files: string[];
}

export type InstructionContent = Omit<EditedInstruction, keyof Sharing>;

export type StoredInstruction = Required<Instruction<string>> & Pick<InstructionHead, 'date'>;

export function openInstructions(records: Records) {
  const heads = records.table<InstructionHead>('instructions', 'creator');
  const contents = records.table<InstructionContent & { _id: string }>('instructionContents');
  return {
    heads,
    read(head: InstructionHead): StoredInstruction {
      const { _id, creator, date, sharedWithUsers, sharedWithTeams, productReferences } = head;
      return { ...contents.get(_id)!, creator, date, sharedWithUsers, sharedWithTeams, productReferences };
    },
    write(instruction: StoredInstruction) {
      const { _id, creator, date, sharedWithUsers, sharedWithTeams, productReferences, ...content } =
        instruction;
      const files = filesOf(content).map(({ id }) => id);
      heads.save({ _id, creator, date, sharedWithUsers, sharedWithTeams, productReferences, files });
      contents.save({ _id, ...content });
    },
    remove(id: string) {
      heads.remove(id);
      contents.remove(id);
    },
  };
}

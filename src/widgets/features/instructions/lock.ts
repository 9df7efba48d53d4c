import type { EditedInstruction } from '../../../protocol/instructions.ts';
import type { Widgets } from '../../app/widgets.ts';
import { createEditLock } from '../editing/editLock.ts';
import { editorSlice } from './editor/editorSlice.ts';
import { editableOf } from './record.ts';

/** The edit lock of instructions. Who has acquired it finds the instruction in the editor's slice. */
export const createInstructionLock = ({
  restClient,
  widgetsStore,
}: Pick<Widgets, 'restClient' | 'widgetsStore'>) =>
  createEditLock({
    acquire: (id: string) => restClient.call('POST /api/instructions/:id/edit/', { id }),
    read: (stored) => editableOf(stored),
    load: (instruction, _id, { creator, unknownUsers }) =>
      void widgetsStore.dispatch(
        editorSlice.action('INSTRUCTION_BASE_CHANGED', { instruction, creator, unknownUsers }),
      ),
    refresh: (id) => restClient.call('POST /api/instructions/:id/edit', { id }),
    save: (id, instruction: EditedInstruction, { work }) =>
      restClient.call('POST /api/instructions/:id', { id, body: { instruction }, work }),
    release: (id) =>
      restClient.call('POST /api/instructions/:id', {
        id,
        body: { instruction: null },
        ended: `instruction ${id}`,
      }),
    ended: (id) => restClient.ended(`instruction ${id}`),
  });

import type { MediaFile } from '../../../../protocol/files.ts';
import type { EditedInstruction } from '../../../../protocol/instructions.ts';
import { filesOf } from '../../../../shared/rules/instructionFiles.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { EditorSteps } from '../../editing/editorFlow.ts';
import { createRecordEditor, type RecordEditorNeeds } from '../../editing/recordEditor.ts';
import { createInstructionLock } from '../lock.ts';
import { editableOf } from '../record.ts';
import { faultOf, isUntouched, newInstruction } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';

export type InstructionEditorActions = ReturnType<typeof createInstructionEditorActions>;

/** What one visit of the editor can do. Without an `id` it is for a new instruction. */
export function createInstructionEditorActions(needs: RecordEditorNeeds, id = '') {
  const { restClient, widgetsStore, router, service } = needs;
  const lock = service(createInstructionLock);
  const plain = editorSlice.sender(widgetsStore.dispatch);
  const editor = () => editorSlice.of(widgetsStore.getState());
  const stepOf = (stepID: string) => editor().instruction.steps.find((step) => step.id === stepID);

  const leave = () => router.go('/instructions');

  const visit = createRecordEditor<EditedInstruction>(needs, id, lock, {
    name: 'instruction',
    mark: 'instructionId',
    record: () => editor().instruction,
    written: (instruction) => instruction,
    loaded: () => editor().originalInstruction,
    blank: newInstruction,
    content: (instruction) => ({ ...instruction, sharedWithUsers: [] }),
    isUntouched,
    show: (instruction, originalInstruction) =>
      plain('INSTRUCTION_RESTORED')({ instruction, originalInstruction }),
    filesOf,
    mount: plain('INSTRUCTION_EDITOR_MOUNTED'),
    clear: plain('INSTRUCTION_STATE_CLEARED'),
    changeAvatar: plain('INSTRUCTION_AVATAR_CHANGED'),
    changeSharedWith: plain('INSTRUCTION_SHARED_WITH_CHANGED'),
    requestContacts: plain('REQUEST_CONTACTS'),
    responseContacts: plain('RESPONSE_CONTACTS'),
    async checkProgress() {
      const answer = await restClient.call('POST /api/instructions/checkTrainingProgress/:id', { id });
      const { instruction, originalInstruction } = editor();
      const keepsPlace = answer.courses && isSame(instruction.steps, originalInstruction?.steps);
      return { inProgress: answer.inProgress && !keepsPlace };
    },
    requestIsInProgress: plain('REQUEST_IN_PROGRESS'),
    responseIsInProgress: plain('RESPONSE_IN_PROGRESS'),
    server: {
      get: async (which) => editableOf(await restClient.call('GET /api/instructions/:id', { id: which })),
      async find({ steps }) {
        const stored = await restClient.call('GET /api/instructions/');
        // Steps keep the ids that they got here.
        const isMade = (step: { id: string }) => steps.some((sent) => sent.id === step.id);
        return stored.find((instruction) => instruction.steps?.some(isMade))?._id;
      },
      create: (instruction, { work }) =>
        restClient.call('POST /api/instructions/', { body: { instruction }, work }),
      update: (which, instruction, { work }) => lock.save(which, instruction, { work }),
    },
    leave,
    startNew: () => router.go('/instructions/create'),
  });
  /** Its step may have been deleted during the upload. */
  function addStepFile(upload: { stepID: string; file: MediaFile }) {
    if (stepOf(upload.stepID)) plain('STEP_FILE_ADDED')(upload);
    else visit.drop(upload.file);
  }

  function requestSubmitInstruction(isReset: boolean) {
    plain('REQUEST_SUBMIT_INSTRUCTION')();
    return visit.save(isReset);
  }

  const steps: EditorSteps = {
    ...visit,
    fault() {
      const fault = faultOf(editor().instruction);
      return fault && `instructions.editor.instructionForm.popup.note.content.${fault}`;
    },
    save: requestSubmitInstruction,
    leave,
  };

  return {
    mode: visit.mode,
    steps,
    visit: visit.visit,
    isReady: visit.isReady,
    open: visit.open,
    changeAvatar: visit.changeAvatar,
    changeSharedWith: visit.changeSharedWith,

    removeStep: (stepID: string) => visit.remove(() => plain('INSTRUCTION_STEP_DELETED')(stepID)),
    removeStepFile: (which: { stepID: string; fileID: string }) =>
      visit.remove(() => plain('STEP_FILE_REMOVED')(which)),
    addStepFile,

    changeLocalization: plain('INSTRUCTION_LOCALIZATION_CHANGED'),
    changeTitle: plain('INSTRUCTION_TITLE_CHANGED'),
    changeDescription: plain('INSTRUCTION_DESCRIPTION_CHANGED'),
    changeVoiceControl: plain('INSTRUCTION_VOICE_CONTROL_CHANGED'),
    changeFinalized: plain('INSTRUCTION_FINALIZED_CHANGED'),
    addStep: plain('INSTRUCTION_STEP_ADDED'),
    dragStep: plain('INSTRUCTION_STEP_DRAGGED'),
    changeStepTitle: plain('STEP_TITLE_CHANGED'),
    changeStepType: plain('STEP_TYPE_CHANGED'),
    changeStepConfirm: plain('STEP_CONFIRM_CHANGED'),
    changeStepDescription: plain('STEP_DESCRIPTION_CHANGED'),
    onUpdateStepFile: plain('STEP_FILE_UPDATED'),
    addMultipleChoice: plain('INSTRUCTION_ADD_MULTIPLECHOICE'),
    resetMultipleChoice: plain('INSTRUCTION_RESET_MULTIPLECHOICE'),
    setMustBeCorrect: plain('INSTRUCTION_MULTIPLE_CHOICE_MUST_BE_CORRECT'),
    changeOrder: plain('CHANGE_ORDER'),
    addMultipleChoiceTextfield: plain('ADD_MULTIPLE_CHOICE'),
    changeMultipleChoiceText: plain('CHANGE_MULTIPLE_CHOICE_TEXT'),
    setCorrect: plain('CHANGE_MULTIPLE_CHOICE_CORRECT'),
    deleteMultipleChoice: plain('DELETE_MULTIPLE_CHOICE_TEXTFIELD'),
    dragMultipleChoice: plain('MULTIPLE_CHOICE_DRAGGED'),
  };
}

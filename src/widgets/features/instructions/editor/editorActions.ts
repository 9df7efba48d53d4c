import type { MediaFile } from '../../../../protocol/files.ts';
import { filesOf } from '../../../../shared/instructionFiles.ts';
import { refusePage } from '../../../../shared/parseAnswer.ts';
import { statusOf } from '../../../app/restClient.ts';
import type { Widgets } from '../../../app/widgets.ts';
import type { EditorMode, EditorSteps } from '../../editing/editorFlow.ts';
import { isEqualBySortedKeys } from '../../editing/isEqualBySortedKeys.ts';
import { createInstructionLock, SAVE_TIMEOUT } from '../lock.ts';
import { faultOf, getInstructionFileDifference, isUntouched } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';

type Needs = Pick<Widgets, 'restClient' | 'widgetsStore' | 'translationService' | 'router' | 'service'>;

export type InstructionEditorActions = ReturnType<typeof createInstructionEditorActions>;

/** What one visit of the editor can do. Without an `id` it is for a new instruction. */
export function createInstructionEditorActions(needs: Needs, id = '') {
  const { restClient, widgetsStore, translationService, router, service } = needs;
  const mode: EditorMode = id ? 'edit' : 'create';
  const lock = service(createInstructionLock);
  const plain = editorSlice.sender(widgetsStore.dispatch);
  const editor = () => editorSlice.of(widgetsStore.getState());
  const me = () => widgetsStore.getState().user.me;
  const stepOf = (stepID: string) => editor().instruction.steps.find((step) => step.id === stepID);

  const clearState = plain('INSTRUCTION_STATE_CLEARED');
  const responseContacts = plain('RESPONSE_CONTACTS');
  const responseSubmitInstruction = plain('RESPONSE_SUBMIT_INSTRUCTION');
  const leave = () => router.go('/instructions');

  /** Answers whether the file is gone. */
  async function removeFileFromServer(file: Pick<MediaFile, 'id'>): Promise<boolean> {
    try {
      await restClient.call('DELETE /api/files/:id', { id: file.id });
      return true;
    } catch (error) {
      const status = statusOf(error);
      console.error('File not found', status);
      return status === 404;
    }
  }

  const removeFiles = (files: Pick<MediaFile, 'id'>[]) => files.forEach(removeFileFromServer);

  function initEditor() {
    const { instruction } = editor();
    const { user, teams } = me();
    const shown = isUntouched(instruction)
      ? translationService.getLanguage()
      : translationService.getInstructionLocale(instruction);
    plain('INSTRUCTION_EDITOR_MOUNTED')({ teams, locale: user?.language || shown, mode });
  }

  async function requestContacts() {
    plain('REQUEST_CONTACTS')();
    try {
      const { data } = await restClient.get('users/me/contacts');
      responseContacts({ contacts: Array.isArray(data) ? data : [] });
    } catch (error) {
      responseContacts({ error });
    }
  }

  /** Without an answer somebody may be. */
  async function requestIsInProgress(): Promise<boolean> {
    plain('REQUEST_IN_PROGRESS')();
    try {
      const response = refusePage(
        await restClient.call('POST /api/instructions/checkTrainingProgress/:id', { id }),
      );
      plain('RESPONSE_IN_PROGRESS')({ response });
      return response.inProgress;
    } catch (error) {
      plain('RESPONSE_IN_PROGRESS')({ error });
      return true;
    }
  }

  async function requestSubmitInstruction(): Promise<boolean> {
    plain('REQUEST_SUBMIT_INSTRUCTION')();
    const { instruction, originalInstruction: loaded } = editor();
    const saved = loaded
      ? lock.save(id, isEqualBySortedKeys(instruction, loaded) ? null : instruction)
      : restClient.call('POST /api/instructions/', { body: { instruction }, timeout: SAVE_TIMEOUT });
    const outcome = await saved.then(refusePage).then(
      (response) => ({ response }),
      (error: unknown) => ({ error }),
    );
    // By now the slice may hold another instruction.
    if (editor().originalInstruction === loaded) responseSubmitInstruction(outcome);
    if ('error' in outcome) console.error(outcome.error);
    // Only now: the stored instruction has named them until this moment.
    else if (loaded) removeFiles(getInstructionFileDifference(instruction, loaded).removedFiles);
    return 'response' in outcome;
  }

  /** The slice is cleared when the screen closes. */
  const unlockInstruction = () => void lock.release(id).catch(console.error);

  const isUnchanged = (...ignored: 'sharedWithUsers'[]) =>
    isEqualBySortedKeys(editor().instruction, editor().originalInstruction, ignored);

  const steps: EditorSteps = {
    fault() {
      const fault = faultOf(editor().instruction);
      return fault && `instructions.editor.instructionForm.popup.note.content.${fault}`;
    },
    resetsProgress: async () => mode === 'edit' && !isUnchanged('sharedWithUsers') && requestIsInProgress(),
    save: requestSubmitInstruction,
    tryCancel() {
      if (mode === 'create') return true;
      if (isUnchanged()) unlockInstruction();
      return isUnchanged();
    },
    tryCleanup() {
      const { instruction, originalInstruction: loaded = instruction } = editor();
      removeFiles(getInstructionFileDifference(instruction, loaded).addedFiles);
      unlockInstruction();
    },
    isRestored: () => mode === 'create' && !isUntouched(editor().instruction),
    startOver() {
      removeFiles(filesOf(editor().instruction));
      clearState();
      initEditor();
      void requestContacts();
    },
    leave,
  };

  return {
    mode,
    steps,
    /** Begins the visit, and answers with its end. */
    open(): () => void {
      // A lock that arrived after its list was left.
      if (mode === 'create' && editor().originalInstruction) clearState();
      if (mode === 'edit' && !editor().originalInstruction) {
        leave();
        return () => {};
      }
      const visit = new AbortController();
      initEditor();
      if (mode === 'edit') lock.hold(id, visit.signal);
      void requestContacts();
      return () => {
        visit.abort();
        if (mode === 'edit') clearState();
      };
    },

    /** Sets the title image, or clears the one that is there. False when it has to stay. */
    async changeAvatar(file: MediaFile): Promise<boolean> {
      const change = plain('INSTRUCTION_AVATAR_CHANGED');
      if (editor().instruction.avatar.length === 0) change({ file });
      else if (mode === 'create' && !(await removeFileFromServer(file))) return false;
      else if (editor().instruction.avatar[0]?.id === file.id) change();
      return true;
    },
    changeSharedWith({ _id }: { _id: string }) {
      const type = me().teams.some((team) => team._id === _id) ? 'team' : 'user';
      plain('INSTRUCTION_SHARED_WITH_CHANGED')({ type, id: _id });
    },
    // Nothing stored names the files of a new instruction, so they go at once.
    removeStep(stepID: string) {
      if (mode === 'create') removeFiles(stepOf(stepID)?.files ?? []);
      plain('INSTRUCTION_STEP_DELETED')(stepID);
    },
    removeStepFile(which: { stepID: string; fileID: string }) {
      if (mode === 'create') removeFiles([{ id: which.fileID }]);
      plain('STEP_FILE_REMOVED')(which);
    },
    /** Its step may have been deleted during the upload. */
    addStepFile(upload: { stepID: string; file: MediaFile }) {
      if (stepOf(upload.stepID)) plain('STEP_FILE_ADDED')(upload);
      else removeFiles([upload.file]);
    },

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

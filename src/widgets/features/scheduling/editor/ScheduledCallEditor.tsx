import { useLayoutEffect, useState } from 'react';

import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext, useRunningUploads } from '../../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../../ui/inputs/FloatingEditorActionButtons.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { RestoredDialog } from '../../editing/RestoredDialog.tsx';
import { useFailure } from '../useFailure.ts';
import { CallFields } from './CallFields.tsx';
import { createEditor } from './editor.ts';
import { faultOf } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';
import { ParticipantChooser, ParticipantPool } from './Participants.tsx';

import './editor.css';

type Fault = NonNullable<ReturnType<typeof faultOf>>;

const NOTES = {
  missingTitle: 'scheduling.editor.popup.content.missingTitle',
  missingParticipant: 'scheduling.editor.popup.content.missingParticipant',
  start: 'scheduling.editor.errors.invalidStart',
  end: 'scheduling.editor.errors.invalidEnd',
} as const satisfies Record<Fault, string>;

/** Plans a call, or changes the one that the route names. */
export default function ScheduledCallEditor({ params: { id: callID = '' } }: ScreenProps) {
  const { widgetsStore, router } = useWidgets();
  const editor = useService(createEditor);
  const t = useTexts();
  const tellFailure = useFailure();
  const title = useWidgetsState((state) => editorSlice.of(state).title);
  const isSaving = useWidgetsState((state) => editorSlice.of(state).isSaving);
  const hasFailed = useWidgetsState((state) => Boolean(editorSlice.of(state).error));
  const isReady = useWidgetsState((state) => {
    const form = editorSlice.of(state);
    return form.callID === callID && (!callID || form.originalCall !== undefined);
  });
  const restored = useWidgetsState((state) => editorSlice.of(state).restored);
  const [note, setNote] = useState({ open: false, content: '' });
  const uploads = useRunningUploads();
  /** A picture is on its way, without which the call would be saved. */
  const [isWaiting, setWaiting] = useState(false);
  const mode = callID ? 'edit' : 'create';

  useLayoutEffect(() => editor.open(callID), [editor, callID]);

  function leave({ isSaved = false } = {}) {
    router.go('/scheduling/');
    editor.close(callID, { isSaved });
  }

  const form = () => editorSlice.of(widgetsStore.getState());

  function isSound(): boolean {
    const isAddressSound = editor.addTypedAddress();
    const fault = faultOf(form());
    if (!isAddressSound) setNote({ open: true, content: t('scheduling.editor.errors.mailNotValid') });
    else if (fault) setNote({ open: true, content: t(NOTES[fault]) });
    return isAddressSound && !fault;
  }

  async function submit() {
    if (form().isSaving || isWaiting || !isSound()) return;
    setWaiting(true);
    const haveArrived = await uploads.haveArrived();
    setWaiting(false);
    // An upload that failed has told so itself. Meanwhile the form may have changed.
    if (!haveArrived || form().callID !== callID || !isSound()) return;
    // Who has left meanwhile stays where they are now.
    editor.save(callID).then(() => form().callID === callID && leave({ isSaved: true }), tellFailure);
  }

  return (
    <Themed>
      <main className="call-editor">
        <h1>{title || t(`scheduling.editor.text.${mode}`)}</h1>
        {isReady ? (
          // What was typed during a save would be lost with its success.
          <div className="call-editor-form" inert={isSaving}>
            <RunningUploadsContext value={uploads}>
              <CallFields />
            </RunningUploadsContext>
            <ParticipantChooser />
            <ParticipantPool />
          </div>
        ) : hasFailed ? (
          <ListNotice
            icon="error_outline"
            text={t('general.label.error')}
            onRetry={() => void editor.requestCall(callID)}
          />
        ) : (
          <Loader size="small" />
        )}
        <FloatingEditorActionButtons
          mode={mode}
          cancel={() => leave()}
          confirm={() => void submit()}
          canConfirm={isReady}
          isBusy={isSaving || isWaiting}
        />
        <RestoredDialog
          open={restored !== undefined}
          isOvertaken={restored?.isOvertaken ?? false}
          onKeep={() =>
            widgetsStore.dispatch(editorSlice.action('SCHEDULING/RESUMED', { restored: undefined }))
          }
          onDiscard={() => editor.startOver(callID)}
        />
        <InfoDialog
          {...note}
          title={t('scheduling.editor.popup.title')}
          agreeText="OK"
          onClose={() => setNote({ ...note, open: false })}
        />
      </main>
    </Themed>
  );
}

import { useEffect, useLayoutEffect, type ReactNode } from 'react';

import { serverNow } from '../../../../shared/serverClock.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { FloatingEditorActionButtons } from '../../../../ui/inputs/FloatingEditorActionButtons.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import type { EditorMode } from '../../editing/editorFlow.ts';
import { EditorFrame } from '../../editing/EditorFrame.tsx';
import { useFailure } from '../useFailure.ts';
import { CallConflicts } from './CallConflicts.tsx';
import { CallFields } from './CallFields.tsx';
import { createEditor } from './editor.ts';
import { faultOf } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';
import { ParticipantChooser, ParticipantPool } from './Participants.tsx';

import './editor.css';

const NOTES = {
  missingTitle: 'scheduling.editor.popup.content.missingTitle',
  missingParticipant: 'scheduling.editor.popup.content.missingParticipant',
  start: 'scheduling.editor.errors.invalidStart',
  end: 'scheduling.editor.errors.invalidEnd',
} as const satisfies Record<NonNullable<ReturnType<typeof faultOf>>, string>;

const LIST = '/scheduling/';

/** Plans a call, or changes the one that the route names. */
export default function ScheduledCallEditor({ params: { id: callID = '' } }: ScreenProps) {
  const { router } = useWidgets();
  const editor = useService(createEditor);
  const t = useTexts();
  const title = useWidgetsState((state) => editorSlice.of(state).title);
  const { phase, isStored } = useValue(editor.draft.visit);
  const mode = callID ? 'edit' : 'create';
  const heading = <h1>{title || t(`scheduling.editor.text.${mode}`)}</h1>;

  useLayoutEffect(() => editor.open(callID), [editor, callID]);
  useEffect(() => {
    // The call is in the list.
    if (isStored) router.go(LIST);
  }, [isStored, router]);

  return (
    <Themed>
      {phase === 'open' ? (
        <OpenEditor key={callID} mode={mode}>
          {heading}
        </OpenEditor>
      ) : (
        <main className="editor-frame">
          <div className="editor-frame-form">
            {heading}
            {phase === 'opening' && <Loader size="small" />}
            {phase === 'failed' && (
              <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={editor.draft.retry} />
            )}
            {phase === 'deleted' && <ListNotice icon="search_off" text={t('general.label.isGone')} />}
          </div>
          <FloatingEditorActionButtons
            mode={mode}
            cancel={() => router.go(LIST)}
            confirm={() => {}}
            canConfirm={false}
          />
        </main>
      )}
    </Themed>
  );
}

interface OpenEditorProps {
  mode: EditorMode;
  children: ReactNode;
}

function OpenEditor({ mode, children }: OpenEditorProps) {
  const { widgetsStore, router } = useWidgets();
  const editor = useService(createEditor);
  const tellFailure = useFailure();
  const { draft } = editor;

  function fault(): TextKey | undefined {
    if (!editor.addTypedAddress()) return 'scheduling.editor.errors.mailNotValid';
    const found = faultOf(editorSlice.of(widgetsStore.getState()), serverNow());
    return found ? NOTES[found] : undefined;
  }

  const steps = {
    ...draft,
    fault,
    failed: () => tellFailure(editor.failure()),
    tryCancel: () => 'giveUp' as const,
    tryCleanup: draft.discard,
    leave: () => router.go(LIST),
  };

  return (
    <EditorFrame
      {...{ mode, steps }}
      className="call-editor"
      visit={draft.visit}
      Conflicts={CallConflicts}
      hadFiles={false}
    >
      {children}
      <CallFields />
      <ParticipantChooser />
      <ParticipantPool />
    </EditorFrame>
  );
}

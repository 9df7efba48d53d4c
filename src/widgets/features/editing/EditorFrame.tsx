import type { ReactNode } from 'react';

import { RunningUploadsContext } from '../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../ui/inputs/FloatingEditorActionButtons.tsx';
import type { EditorMode } from './editorFlow.ts';
import { FlowDialog, type FlowDialogProps } from './FlowDialog.tsx';
import { useEditorFlow } from './useEditorFlow.ts';

import './editorFrame.css';

interface EditorFrameProps extends Omit<FlowDialogProps, 'flow' | 'dialog'> {
  mode: EditorMode;
  /** The class of the form. */
  className?: string;
  children: ReactNode;
}

/** The page of an editor: its form, the two buttons below, and the dialogs of saving and cancelling. */
export function EditorFrame({ mode, className = '', children, ...questions }: EditorFrameProps) {
  const { flow, uploads, isBusy, canCancel, dialog } = useEditorFlow(questions.steps);

  return (
    <main className="editor-frame">
      {/* What was typed during a save would be lost with its success. One that can be called off has not begun. */}
      <div className={`editor-frame-form ${className}`} inert={!canCancel}>
        <RunningUploadsContext value={uploads}>{children}</RunningUploadsContext>
      </div>
      {dialog && <FlowDialog {...questions} {...{ flow, dialog }} />}
      <FloatingEditorActionButtons
        {...{ mode, isBusy, canCancel }}
        cancel={flow.cancel}
        confirm={flow.submit}
      />
    </main>
  );
}

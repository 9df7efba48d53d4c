import { useEffect, useRef, useState, type ReactNode } from 'react';

import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext, useRunningUploads } from '../../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../../ui/inputs/FloatingEditorActionButtons.tsx';
import { StatusPage, WayOut } from '../../../../ui/StatusPage.tsx';
import { Themed } from '../../../app/Themed.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { DecisionDialog, type Decision } from '../parts/DecisionDialog.tsx';
import type { Mode } from './formFiles.ts';

import './editorFrame.css';

interface EditorFrameProps {
  kind: 'product' | 'category';
  mode: Mode;
  heading: string;
  /** The form holds the record that the route names. */
  isReady: boolean;
  hasFailed: boolean;
  isSaving: boolean;
  retry(): void;
  /** Why the form can't be saved. */
  findFault(): TextKey | undefined;
  isEmpty(): boolean;
  /** False when the server has not stored it: then `failure` is told. */
  save(): Promise<boolean>;
  failure: TextKey;
  discard(): void;
  children: ReactNode;
}

/** What the editors of products and categories have in common: the page, its two buttons, and their questions. */
export function EditorFrame(props: EditorFrameProps) {
  const { heading, isReady, hasFailed, retry, kind } = props;
  const { router } = useWidgets();
  const t = useTexts();
  const leave = () => router.go('/products');
  if (isReady)
    return (
      <Themed>
        <Form {...props} leave={leave} />
      </Themed>
    );
  return (
    <StatusPage
      as="main"
      icon={hasFailed ? 'cloud_off' : undefined}
      title={heading}
      text={hasFailed ? t('general.label.error') : undefined}
      waysOut={
        <>
          {hasFailed && <WayOut onClick={() => retry()}>{t('general.button.tryAgain')}</WayOut>}
          <WayOut isPrimary={false} onClick={leave}>
            {t(`products.${kind}Editor.popup.decision.back`)}
          </WayOut>
        </>
      }
    />
  );
}

function Form(props: EditorFrameProps & { leave(): void }) {
  const { kind, mode, heading, isSaving, findFault, isEmpty, save, failure, discard, leave, children } =
    props;
  const { router } = useWidgets();
  const t = useTexts();
  const uploads = useRunningUploads();
  const [isWaiting, setWaiting] = useState(false);
  const [note, setNote] = useState<{ open: boolean; text: TextKey }>({ open: false, text: failure });
  const [question, setQuestion] = useState<'cancel' | 'decision'>();
  /** A press of Cancel calls off the save that waits for uploads. */
  const waiting = useRef<object>(null);
  useEffect(() => () => void (waiting.current = null), []);

  async function checkFormDataAndSubmit() {
    if (waiting.current || isSaving) return;
    const address = router.path.get();
    const own = (waiting.current = {});
    setWaiting(true);
    const isComplete = findFault() !== undefined || (await uploads.haveArrived());
    if (waiting.current !== own) return;
    stopWaiting();

    const fault = isComplete ? findFault() : failure;
    if (fault) return setNote({ open: true, text: fault });
    if (!(await save())) setNote({ open: true, text: failure });
    else if (mode === 'create') setQuestion('decision');
    // Who has left meanwhile stays where they are now.
    else if (router.path.get() === address) leave();
  }

  function stopWaiting() {
    waiting.current = null;
    setWaiting(false);
  }

  function tryCancel() {
    // A discard would delete files that the record on its way names.
    if (isSaving) return;
    stopWaiting();
    if (isEmpty()) leave();
    else setQuestion('cancel');
  }

  const close = () => setQuestion(undefined);
  const goOn = { text: t('products.productEditor.popup.cancel.continue'), onClick: close };
  const giveUp = {
    text: t('products.productEditor.popup.cancel.cancel'),
    isFinal: true,
    onClick() {
      uploads.stop();
      discard();
      leave();
    },
  };

  return (
    <main className="product-editor-wrapper">
      <h1 className="product-editor-heading">{heading}</h1>
      <RunningUploadsContext value={uploads}>
        <div className="product-editor-content" inert={isSaving}>
          {children}
        </div>
      </RunningUploadsContext>
      <FloatingEditorActionButtons
        mode={mode}
        isBusy={isWaiting || isSaving}
        cancel={tryCancel}
        confirm={checkFormDataAndSubmit}
      />
      <InfoDialog
        open={note.open}
        title={t(`products.${kind}Editor.popup.note`)}
        content={t(note.text)}
        agreeText="OK"
        onClose={() => setNote({ ...note, open: false })}
      />
      <DecisionDialog
        open={question === 'cancel'}
        title={t('products.productEditor.popup.cancel.title')}
        content={t('products.productEditor.popup.cancel.content')}
        decisions={asButtons(kind === 'product' ? [giveUp, goOn] : [goOn, giveUp])}
      />
      <DecisionDialog
        open={question === 'decision'}
        title={t(`products.${kind}Editor.popup.decision.title`)}
        content={t(`products.${kind}Editor.popup.decision.content`)}
        decisions={asButtons([
          { text: t(`products.${kind}Editor.popup.decision.back`), onClick: leave },
          { text: t(`products.${kind}Editor.popup.decision.addMore`), onClick: close },
        ])}
      />
    </main>
  );
}

/** The second is the main one. */
const asButtons = ([first, second]: [Decision, Decision]): Decision[] => [
  { ...first, button: true, variant: 'outlined' },
  { ...second, button: true, variant: 'contained' },
];

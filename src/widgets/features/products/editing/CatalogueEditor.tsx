import { useState, type ReactNode } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { StatusPage, TryAgain, WayOut } from '../../../../ui/notices/StatusPage.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { RecordDraft } from '../../editing/draft.ts';
import type { EditorMode } from '../../editing/editorFlow.ts';
import { EditorFrame } from '../../editing/EditorFrame.tsx';
import type { FlowDialogProps } from '../../editing/FlowDialog.tsx';
import { LEVEL } from '../catalogue/catalogState.ts';
import { addressOfLevel } from '../categoryPath.ts';
import { DecisionDialog } from '../parts/DecisionDialog.tsx';

import './catalogueEditor.css';

interface CatalogueEditorProps extends Pick<FlowDialogProps, 'Conflicts'> {
  kind: 'product' | 'category';
  mode: EditorMode;
  heading: string;
  draft: RecordDraft;
  /** Why the form can't be saved. */
  findFault(): TextKey | undefined;
  failure: TextKey;
  children: ReactNode;
}

/** Leads to the level on which the catalogue was left. */
function useWayToCatalogue() {
  const { bookmarks, router } = useWidgets();
  return () => {
    const { level }: { level?: string } = bookmarks.find(LEVEL)?.view ?? {};
    router.go(addressOfLevel(level));
  };
}

/** The page of a product or a category: it returns to the catalogue, and offers to make another one. */
export function CatalogueEditor(props: CatalogueEditorProps) {
  const { kind, heading, draft } = props;
  const t = useTexts();
  const leave = useWayToCatalogue();
  const { phase } = useValue(draft.visit);
  if (phase === 'open') return <OpenEditor {...props} />;
  const look = {
    opening: {},
    failed: { icon: 'cloud_off', text: t('general.label.error') },
    deleted: { icon: 'search_off', text: t('general.label.isGone') },
  }[phase];
  return (
    <StatusPage
      as="main"
      title={heading}
      {...look}
      waysOut={
        <>
          {phase === 'failed' && <TryAgain retry={draft.retry} />}
          <WayOut isPrimary={false} onClick={leave}>
            {t(`products.${kind}Editor.popup.decision.back`)}
          </WayOut>
        </>
      }
    />
  );
}

function OpenEditor(props: CatalogueEditorProps) {
  const { kind, mode, heading, draft, findFault, failure, Conflicts, children } = props;
  const t = useTexts();
  // A person who comes back to a record that was created after all is told so.
  const [isCreated, setCreated] = useState(draft.visit.get().isStored);
  const leave = useWayToCatalogue();
  const steps = {
    ...draft,
    fault: findFault,
    tryCancel: () => mode === 'create' && !draft.isBegun() && ('giveUp' as const),
    tryCleanup: draft.discard,
    leave,
    afterSave: mode === 'create' ? () => setCreated(true) : leave,
  };

  return (
    <Themed>
      <EditorFrame
        className="product-editor-wrapper"
        {...{ mode, steps, Conflicts }}
        visit={draft.visit}
        texts={{
          failure,
          failureTitle: `products.${kind}Editor.popup.note`,
          prefersEditing: kind === 'product',
        }}
      >
        <h1 className="product-editor-heading">{heading}</h1>
        {children}
      </EditorFrame>
      <DecisionDialog
        open={isCreated}
        title={t(`products.${kind}Editor.popup.decision.title`)}
        content={t(`products.${kind}Editor.popup.decision.content`)}
        decisions={[
          {
            button: true,
            variant: 'outlined',
            text: t(`products.${kind}Editor.popup.decision.back`),
            onClick: leave,
          },
          {
            button: true,
            variant: 'contained',
            text: t(`products.${kind}Editor.popup.decision.addMore`),
            onClick() {
              setCreated(false);
              // The new form stands where the former one was scrolled to.
              window.scrollTo(0, 0);
            },
          },
        ]}
      />
    </Themed>
  );
}

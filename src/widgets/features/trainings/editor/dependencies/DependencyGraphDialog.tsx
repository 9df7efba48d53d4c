import { Suspense, useState } from 'react';

import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { lazyPart, usePartsAhead } from '../../../../../ui/lazyPart.tsx';
import { Loader } from '../../../../../ui/notices/Loader.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { viewSlice } from '../../dashboard/viewSlice.ts';
import { useTrainingEditor } from '../useTrainingEditor.ts';
import { chainOf } from './chain.ts';
import { useNodeColour } from './useNodeColour.ts';

const DependencyGraphView = lazyPart(() => import('./DependencyGraphView.tsx'));

const GRAPH = 'training.editor.dependencyList.graph';
const NARROW = 431;

interface DependencyGraphDialogProps {
  edited: { id: string; dependencies: string[] };
  isExpanded: boolean;
  onExpand(isExpanded: boolean): void;
  onClose(): void;
}

/** A whole chain of courses, and their names. */
export function DependencyGraphDialog({ edited, isExpanded, onExpand, onClose }: DependencyGraphDialogProps) {
  const t = useTexts();
  const colourOf = useNodeColour();
  const isGraphReady = usePartsAhead(DependencyGraphView);
  const { width } = useWindowSize();
  const { getTranslation } = useWidgets().translationService;
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const title = useTrainingEditor(({ course }) => course.title);
  // Drawn once: what changes behind the dialog would move it under the eye.
  const [drawn] = useState(() => chainOf({ ...edited, title }, courses, getTranslation));
  return (
    <DialogWindow className="dependency-dialog" fullScreen={width < NARROW} onClose={onClose}>
      <DialogFrame title={t(`${GRAPH}.title`)} onClose={onClose}>
        {drawn.length > 1 ? (
          <>
            <div className="dependency-graph-head">
              <p>{t(`${GRAPH}.content`)}</p>
              <button
                type="button"
                className="button"
                aria-expanded={isExpanded}
                onClick={() => onExpand(!isExpanded)}
                vuzix-focus="true"
              >
                {t(`${GRAPH}.button.${isExpanded ? 'close' : 'open'}`)}
                <Icon name={isExpanded ? 'expand_less' : 'expand_more'} />
              </button>
            </div>
            {isExpanded && (
              <Suspense fallback={<Loader size="small" />}>
                {isGraphReady ? <DependencyGraphView nodes={drawn} /> : <Loader size="small" />}
              </Suspense>
            )}
            <ul className="dependency-legend">
              {drawn.map((node) => (
                <li key={node.id} aria-current={node.highlight}>
                  <span className="dependency-legend-number" style={{ background: colourOf(node) }}>
                    {node.label}
                  </span>
                  <span className="dependency-legend-title">
                    {node.legendLabel || t('training.editor.trainingForm.text.defaultTrainingTitle')}
                  </span>
                </li>
              ))}
            </ul>
          </>
        ) : (
          <p>{t(`${GRAPH}.fallback`)}</p>
        )}
      </DialogFrame>
    </DialogWindow>
  );
}

export const isWideEnough = () => window.innerWidth >= NARROW;

import { use, type MouseEvent } from 'react';

import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { mayLoseWork } from '../../../core/overlays/question.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { hasTree } from '../scene/sceneStatus.ts';
import type { OpenViewer } from '../state/viewer.ts';
import type { Controls } from './controls.ts';
import { showSaveSceneDialog } from './dialogs/SaveSceneDialog.tsx';
import { showSettingsDialog } from './dialogs/SettingsDialog.tsx';
import { PenMenus } from './PenMenus.tsx';
import { ControlButtons, ToolButton } from './ToolButton.tsx';
import { ToolMenu } from './ToolMenu.tsx';

const RESETS = [
  { command: 'resetMarkings', text: 'dialog.cadViewer.reset.onlyAnnotations' },
  { command: 'resetAll', text: 'dialog.cadViewer.reset.all' },
] as const;

export function TopBar({ viewer, controls }: { viewer: OpenViewer; controls: Controls }) {
  const { auth, dialogs } = useShell();
  const t = useTexts();
  const annotationOpen = useValue(viewer.annotationOpen);
  const restingClass = annotationOpen ? 'hideSettings' : '';

  /** Back presses the button by itself, perhaps because a hand has brushed the edge of the screen. */
  async function close({ isTrusted }: MouseEvent) {
    const mayLose = isTrusted ? viewer.hasUnsavedMarks() : viewer.hasUnsavedWork();
    if (!mayLose || (await mayLoseWork(dialogs, t, viewer.signal))) viewer.close();
  }

  return (
    <header className={`cad-top-bar ${annotationOpen ? 'is-annotating' : ''}`}>
      <h2 id={use(TitleId)}>
        {t(annotationOpen ? 'dialog.cadViewer.heading.annotations' : 'dialog.cadViewer.heading.viewer')}
      </h2>
      <div className="cad-modes">
        {hasTree(viewer) && <ControlButtons controls={[controls.tree]} />}
        <ControlButtons controls={controls.modes} />
        {annotationOpen ? <PenMenus viewer={viewer} /> : <span className="cad-pen-place" />}
      </div>
      <div className="cad-history">
        <ControlButtons controls={controls.history} />
        <ToolMenu
          icon="content:backspace"
          label={t('dialog.cadViewer.tooltip.reset')}
          aria-description={t('dialog.cadviewer.ariaLabel.clear')}
        >
          {RESETS.map(({ command, text }) => (
            <button
              key={command}
              type="button"
              className="bar-button"
              onClick={() => viewer.issue({ command })}
              vuzix-focus="true"
            >
              {t(text)}
            </button>
          ))}
        </ToolMenu>
        <ToolButton
          icon="content:save"
          label={t('dialog.cadViewer.tooltip.saveScene')}
          className={restingClass}
          isEnabled={auth.isLoggedIn() && !viewer.isInvited}
          onClick={() => showSaveSceneDialog(dialogs, viewer)}
        />
      </div>
      <div className="cad-ways-out">
        <ToolButton
          id="dddW-buttonSelectionType"
          icon="action:settings"
          label={t('dialog.cadViewer.tooltip.settings')}
          className={restingClass}
          onClick={() => showSettingsDialog(dialogs, viewer)}
        />
        <IconButton
          id="dddW-buttonClose"
          icon="navigation:close"
          label={t('general.button.close')}
          onClick={(event) => void close(event)}
          {...wayOut}
        />
      </div>
    </header>
  );
}

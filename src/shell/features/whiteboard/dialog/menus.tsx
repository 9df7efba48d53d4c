import { useState, type ComponentType, type CSSProperties } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { flagsOf } from '../board.ts';
import type { BoardControls, Menu } from '../drawing/boardControls.ts';
import type { Gestures } from '../drawing/gestures.ts';
import { availableColors, availableTools, availableWidths } from '../drawing/tools.ts';
import type { Session } from '../session.ts';
import { saveWhiteboard } from './saving.ts';

export interface MenuProps {
  session: Session;
  controls: BoardControls;
  /** Undefined until the board is drawn. */
  gestures?: Gestures;
}

const COLOR_NAMES = ['red', 'green', 'blue', 'yellow', 'cyan', 'magenta', 'black', 'white'];
const TOOL_ORDER = ['curve', 'rect', 'circle', 'arrow', 'text'] as const;

const inkOf = (color: string): CSSProperties & { '--ink': string } => ({ color, '--ink': color });

function ColorMenu({ controls }: MenuProps) {
  const t = useTexts();
  const { selectedColor } = useValue(controls.choices);
  return (
    <div className="whiteboard-colors">
      {availableColors.map((color, place) => (
        <IconButton
          key={color}
          icon="circle"
          label={t(`dialog.whiteboard.color.${COLOR_NAMES[place]}`)}
          className="whiteboard-swatch"
          style={inkOf(color)}
          aria-pressed={color === selectedColor}
          onClick={() => controls.selectColor(color)}
        />
      ))}
    </div>
  );
}

function WidthMenu({ controls }: MenuProps) {
  const t = useTexts();
  const { selectedWidth } = useValue(controls.choices);
  return Object.values(availableWidths).map((pen, place) => (
    <IconButton
      key={pen.class}
      icon="circle"
      label={`${t('dialog.whiteboard.ariaLabel.penSize')} ${place + 1}`}
      className={`whiteboard-swatch ${pen.class}`}
      aria-pressed={pen === selectedWidth}
      onClick={() => controls.choose({ selectedWidth: pen })}
    />
  ));
}

function TextEditor({ controls, gestures }: Omit<MenuProps, 'session'>) {
  const t = useTexts();
  const { pendingText } = useValue(controls.choices);
  return (
    <form
      className="whiteboard-text-editor"
      onSubmit={(event) => {
        event.preventDefault();
        controls.finishTextEdit();
      }}
    >
      <input
        autoFocus
        aria-label={t('dialog.whiteboard.ariaLabel.text')}
        placeholder={t('dialog.whiteboard.text.placeholder')}
        enterKeyHint="done"
        value={pendingText?.text ?? ''}
        onChange={({ target }) => controls.textChanged(target.value, gestures?.placeFor(target.value))}
      />
      <IconButton icon="close" label={t('general.button.cancel')} onClick={controls.cancelTextEdit} />
      <IconButton
        icon="done"
        label={t('dialog.whiteboard.ariaLabel.done')}
        onClick={controls.finishTextEdit}
      />
    </form>
  );
}

function ToolMenu({ controls, gestures }: MenuProps) {
  const t = useTexts();
  const { selectedTool } = useValue(controls.choices);
  if (selectedTool === 'text') return <TextEditor controls={controls} gestures={gestures} />;
  return TOOL_ORDER.map((tool) => (
    <IconButton
      key={tool}
      icon={availableTools[tool].icon}
      label={t(availableTools[tool].label)}
      // The focus comes here when the text editor has gone.
      autoFocus={tool === selectedTool}
      aria-pressed={tool === selectedTool}
      onClick={() => controls.choose({ selectedTool: tool })}
    />
  ));
}

function MoreMenu({ session }: MenuProps) {
  const shell = useShell();
  const t = useTexts();
  const flags = flagsOf(useValue(session.board));
  const [isSaving, setSaving] = useState(false);

  async function save() {
    setSaving(true);
    await saveWhiteboard(shell, session);
    setSaving(false);
  }

  // The button isn't `disabled`: the focus would be lost when a press has used it up.
  const command = (icon: string, label: string, isEnabled: boolean, run: () => void) => (
    <IconButton
      icon={icon}
      label={t(label)}
      aria-disabled={!isEnabled}
      onClick={isEnabled ? run : undefined}
    />
  );
  return (
    <>
      {command('undo', 'dialog.whiteboard.ariaLabel.undo', !flags.lastUndoReached, session.undoDrawing)}
      {command('redo', 'dialog.whiteboard.ariaLabel.redo', flags.somethingWasUndone, session.redoDrawing)}
      {command(
        'delete',
        'dialog.whiteboard.ariaLabel.clear',
        !flags.whiteBoardCleared,
        session.clearWhiteboard,
      )}
      {shell.auth.getRole() === 'expert' &&
        command('save', 'dialog.whiteboard.ariaLabel.save', flags.whiteboardChanged && !isSaving, save)}
    </>
  );
}

export const MENUS: Record<Menu, ComponentType<MenuProps>> = {
  color: ColorMenu,
  tool: ToolMenu,
  width: WidthMenu,
  more: MoreMenu,
};

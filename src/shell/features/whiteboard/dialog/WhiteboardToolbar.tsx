import { useRef, type ComponentProps, type KeyboardEvent } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { FloatingToolbar, FloatingToolbarMenu } from '../../../components/FloatingToolbar.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { mayCloseForAll } from '../../collaboration/mayCloseForAll.ts';
import type { Choices, Menu } from '../drawing/boardControls.ts';
import { availableTools } from '../drawing/tools.ts';
import { MENUS, type MenuProps } from './menus.tsx';

export function WhiteboardToolbar({ session, controls, gestures }: MenuProps) {
  const shell = useShell();
  const { platform } = shell;
  const t = useTexts();
  const { mode, menu, selectedColor, selectedTool } = useValue(controls.choices);
  const bar = useRef<HTMLDivElement>(null);
  const OpenMenu = menu && MENUS[menu];

  async function close() {
    if (!(await mayCloseForAll(shell, 'dialog.whiteboard.confirm.close.text', session.life.signal))) return;
    // The others may save the board, too.
    controls.openMenu();
    session.closeWhiteboard();
  }

  const modeButton = (name: Choices['mode'], icon: string, label: string) => (
    <IconButton icon={icon} label={t(label)} aria-pressed={mode === name} onClick={controls.toggleMode} />
  );
  const menuButton = (name: Menu, props: ComponentProps<typeof IconButton>) => (
    <IconButton
      disabled={name !== 'more' && mode !== 'draw'}
      aria-expanded={menu === name}
      onClick={() => controls.toggleMenu(name)}
      {...props}
    />
  );

  const zoomButton = (icon: string, name: 'zoomIn' | 'zoomOut') => (
    <IconButton
      icon={icon}
      label={t(`instructions.run.step.annyang.files.${name}`)}
      disabled={!gestures}
      onClick={() => gestures?.[name]()}
    />
  );

  function closeMenu(event: KeyboardEvent) {
    if (event.key !== 'Escape' || !menu) return;
    event.preventDefault();
    event.stopPropagation();
    controls.openMenu();
    // The button that was pressed is gone with the menu.
    bar.current?.querySelector<HTMLElement>('[aria-expanded=true]')?.focus();
  }

  return (
    <div ref={bar} className="whiteboard-toolbar" role="presentation" onKeyDown={closeMenu}>
      <FloatingToolbar closeAction={close}>
        {!platform.vuzix && (
          <>
            {modeButton('zoom', 'zoom_in', 'dialog.whiteboard.ariaLabel.zoomMode')}
            {modeButton('draw', 'gesture', 'dialog.whiteboard.ariaLabel.drawMode')}
            {menuButton('color', {
              icon: 'palette',
              label: t('dialog.whiteboard.ariaLabel.color'),
              className: 'whiteboard-color',
              style: { color: selectedColor },
            })}
            {menuButton('tool', {
              icon: availableTools[selectedTool].icon,
              label: t('dialog.whiteboard.ariaLabel.drawingTool'),
              'aria-description': t(availableTools[selectedTool].label),
            })}
            {menuButton('width', { icon: 'line_weight', label: t('dialog.whiteboard.ariaLabel.lineWidth') })}
          </>
        )}
        {menuButton('more', { icon: 'more_vert', label: t('general.label.more') })}
        <FloatingToolbarMenu isVisible={menu !== undefined}>
          {OpenMenu && <OpenMenu session={session} controls={controls} gestures={gestures} />}
        </FloatingToolbarMenu>
      </FloatingToolbar>
      {!platform.vuzix && (
        <FloatingToolbar noClose>
          {zoomButton('remove', 'zoomOut')}
          {zoomButton('add', 'zoomIn')}
        </FloatingToolbar>
      )}
    </div>
  );
}

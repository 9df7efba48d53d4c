import { useEffect, useRef, type KeyboardEvent } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { ControlButton } from '../toolbar/ControlButton.tsx';
import { FloatingToolbar } from '../toolbar/FloatingToolbar.tsx';
import { ConferenceDrawer } from './ConferenceDrawer.tsx';
import { useControlInputs } from './controlInputs.ts';
import { drawerEntries } from './drawerEntries.ts';
import { createDrawers } from './drawers.ts';

/** The drawers' buttons. They stay above the open drawer as its tabs, and make one dialog with it. */
export function TopLeftMenu() {
  const t = useTexts();
  const inputs = useControlInputs();
  const { drawer, toggle, close } = useService(createDrawers);
  const openId = useValue(drawer);
  const side = useRef<HTMLDivElement>(null);

  const offered = drawerEntries.filter((entry) => entry.isOffered?.(inputs) ?? true);
  const open = offered.find(({ id }) => id === openId);

  useEffect(() => {
    if (openId && !open) close();
  }, [openId, open, close]);

  function pressKey({ key, nativeEvent, defaultPrevented }: KeyboardEvent) {
    if (key === 'Escape' && !isComposing(nativeEvent) && !defaultPrevented) close();
  }
  const asDialog = open && {
    role: 'dialog',
    'aria-modal': true,
    'aria-label': t(open.label),
    tabIndex: -1,
    onKeyDown: pressKey,
  };

  return (
    <div ref={side} className="conference-side" {...asDialog}>
      <FloatingToolbar className="top-left-menu" position="top-left">
        {offered.map(({ id, icon, label, badge }) => (
          <ControlButton
            key={id}
            icon={icon}
            label={t(label)}
            badgeNumber={badge?.(inputs, id === openId)}
            aria-expanded={id === openId}
            onClick={() => toggle(id)}
          />
        ))}
      </FloatingToolbar>
      {open && <ConferenceDrawer entry={open} side={side} onClose={close} />}
    </div>
  );
}

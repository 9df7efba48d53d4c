import { useEffect, useReducer, type MouseEvent } from 'react';

import { useSettling } from '../../../../ui/hooks/useSettling.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { isArUnderWay } from '../ar/rules.ts';
import { createConference } from '../conference.ts';
import { useControlInputs } from '../overlay/controlInputs.ts';
import { createDrawers } from '../overlay/drawers.ts';
import { AdditionalOptionsMenu } from './AdditionalOptionsMenu.tsx';
import { ControlButton } from './ControlButton.tsx';
import { FloatingToolbar } from './FloatingToolbar.tsx';
import { calculateMaxButtonsToDisplay, layOut } from './layOut.ts';
import { createPresses } from './presses.ts';
import { offeredEntries, watchEntries, type OfferedEntry } from './toolbarEntries.ts';

const classesFor = ({ isLasting, isOn, isWarning }: OfferedEntry) =>
  `${isOn ? 'is-on' : ''} ${isWarning ? 'is-warning' : ''} ${isLasting ? 'is-lasting' : ''}`;

/** In px. In a low window the bar stands beside an open drawer. */
const DRAWER = 350;

/**
 * The bar with everything that acts on this member's own media and on the call. The button that hangs up is always the
 * last, and never disabled.
 */
export function BottomToolbar() {
  const widgets = useWidgets();
  const { platformService, vuzixFocusNavigator } = widgets;
  const conference = useService(createConference);
  const { held, press } = useService(createPresses);
  const heldEntries = useValue(held);
  const t = useTexts();
  const inputs = useControlInputs();
  const { width, height } = useWindowSize();
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  const { drawer } = useService(createDrawers);
  const isBesideDrawer = useValue(drawer) !== null && width >= 640 && height <= 420;
  /**
   * Keeps the focus in an open drawer, so that a member who presses the microphone can go on with their chat message.
   */
  const keepWriting = (event: MouseEvent) => drawer.get() && event.preventDefault();

  useEffect(() => watchEntries(widgets, redraw), [widgets]);
  useEffect(() => vuzixFocusNavigator.update());

  const isBlocked = isArUnderWay(inputs.state);
  const capacity = calculateMaxButtonsToDisplay(
    isBesideDrawer ? width - DRAWER : width,
    platformService.isSmartGlasses(),
  );
  const offered = offeredEntries(inputs);
  const { buttons, overflow } = layOut(offered, capacity);
  // A button that comes or goes moves the others: a press on its neighbour would hang up.
  const { isSettling } = useSettling(offered.map(({ id }) => id).join());

  const menu = platformService.isHmt1() ? 'bottom-center-hmt-menu' : 'bottom-center-menu';

  return (
    <FloatingToolbar position="bottom-center" className={`${menu} ${isSettling ? 'is-settling' : ''}`}>
      {buttons.map((entry) => (
        <ControlButton
          key={entry.id}
          icon={entry.icon}
          label={t(entry.label ?? entry.text)}
          className={classesFor(entry)}
          aria-pressed={entry.isNamedAfterOff ? !entry.isOn : entry.isOn}
          inProgress={entry.inProgress}
          title={t(entry.text)}
          disabled={entry.isDisabled || isBlocked}
          aria-disabled={heldEntries.includes(entry.id) || undefined}
          isFinal={!entry.isFirst}
          onMouseDown={keepWriting}
          onClick={() => press(entry)}
        />
      ))}
      {overflow.length > 0 && <AdditionalOptionsMenu entries={overflow} disabled={isBlocked} />}
      <ControlButton
        icon="call_end"
        label={t('conference.additional-buttons.ariaLabel.hangup')}
        className="hang-up"
        isFinal
        onClick={() => conference.hangupConference()}
      />
    </FloatingToolbar>
  );
}

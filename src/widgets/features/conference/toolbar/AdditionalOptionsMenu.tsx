import { useEffect, useRef, useState, type KeyboardEvent } from 'react';

import { focusedControl } from '../../../../ui/dialogs/focusedControl.ts';
import { useFocusInside } from '../../../../ui/dialogs/useFocusInside.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { ConferenceIcon } from '../controls/ConferenceIcon.tsx';
import { ControlButton } from './ControlButton.tsx';
import { createPresses } from './presses.ts';
import type { OfferedEntry } from './toolbarEntries.ts';

/** The entries for which the bar has no room. */
export function AdditionalOptionsMenu({ entries, disabled }: { entries: OfferedEntry[]; disabled: boolean }) {
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <ControlButton
        icon="more_vert"
        label={t('reusable.additional-options')}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        disabled={disabled}
        onClick={() => setOpen(true)}
      />
      {isOpen && <OptionList entries={entries} onClose={() => setOpen(false)} />}
    </>
  );
}

const ITEMS = '.menu-item:enabled';
const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

function OptionList({ entries, onClose }: { entries: OfferedEntry[]; onClose(): void }) {
  const widgets = useWidgets();
  const { press } = useService(createPresses);
  const t = useTexts();
  const box = useRef<HTMLDialogElement>(null);
  const [opener] = useState(focusedControl);

  useFocusInside(box, opener);
  useEffect(() => {
    box.current?.querySelector<HTMLElement>(ITEMS)?.focus();
    widgets.vuzixFocusNavigator.update();
    return widgets.vuzixFocusNavigator.update;
  }, [widgets]);

  function pressKey({ key, target }: KeyboardEvent) {
    if (key === 'Escape') return onClose();
    const step = STEPS[key];
    const all = [...(box.current?.querySelectorAll<HTMLElement>(ITEMS) ?? [])];
    if (step) all.at((all.findIndex((item) => item === target) + step) % all.length)?.focus();
  }

  // As a modal dialog it keeps the glasses' keys inside, and Back closes it.
  return (
    <div role="presentation" className="additional-button-layer" onKeyDown={pressKey} onClick={onClose}>
      <dialog
        ref={box}
        open
        className="additional-button-menu"
        aria-modal="true"
        aria-label={t('reusable.additional-options')}
        tabIndex={-1}
      >
        <div role="menu" aria-label={t('reusable.additional-options')}>
          {entries.map((entry) => (
            <button
              key={entry.id}
              type="button"
              role="menuitem"
              className="menu-item"
              disabled={entry.isDisabled}
              onClick={() => press(entry)}
              vuzix-focus="true"
            >
              {typeof entry.icon === 'string' ? <ConferenceIcon value={entry.icon} /> : entry.icon}
              <span className="display-text">{t(entry.text)}</span>
            </button>
          ))}
        </div>
      </dialog>
    </div>
  );
}

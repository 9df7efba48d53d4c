import type { ComponentProps } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import type { Control } from './controls.ts';

import '../../../../ui/icons/iconButton.css';

export interface ToolButtonProps extends ComponentProps<'button'> {
  icon: string;
  label: string;
  isEnabled?: boolean;
}

/** A button with a picture only, on voice glasses too: twenty buttons with their words would cover the model. */
export function ToolButton({
  icon,
  label,
  isEnabled = true,
  className = '',
  onClick,
  ...props
}: ToolButtonProps) {
  const { platform } = useShell();
  return (
    <button
      type="button"
      {...props}
      className={`icon-button ${className}`}
      aria-label={label}
      title={platform.iOS || platform.android ? undefined : label}
      // The button isn't `disabled`: the focus would be lost when a press has used it up.
      aria-disabled={!isEnabled}
      onClick={isEnabled ? onClick : undefined}
      vuzix-focus="true"
    >
      {icon.includes('/') ? (
        <span className="cad-drawn-icon" style={{ maskImage: `url(${new URL(icon, document.baseURI)})` }} />
      ) : (
        <Icon name={icon} />
      )}
    </button>
  );
}

export function ControlButtons({ controls }: { controls: Control[] }) {
  const t = useTexts();
  // The place is the key: where two buttons take turns, the focus stays.
  return controls.map(({ id, icon, tooltip, isEnabled, isOn, run }, place) => (
    <ToolButton
      key={place}
      {...{ id, icon, isEnabled }}
      label={t(`dialog.cadViewer.tooltip.${tooltip}`)}
      className={isOn ? 'subtoolOpen' : ''}
      aria-pressed={isOn}
      onClick={run}
    />
  ));
}

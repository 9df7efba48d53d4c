import type { ReactElement } from 'react';

import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { useKit } from '../../../../ui/kit.ts';
import { BadgeIconButton, type BadgeIconButtonProps } from '../controls/BadgeIconButton.tsx';

/** Up to this width or height the buttons are smaller. */
const SMALL_WINDOW = 375;

interface ControlButtonProps extends Omit<BadgeIconButtonProps, 'icon'> {
  icon: string | ReactElement;
  label: string;
}

/** A button of the toolbar or of a top menu. */
export function ControlButton({ icon, label, ...props }: ControlButtonProps) {
  const { isHmt1 } = useKit();
  const { width, height } = useWindowSize();
  const size = Math.min(width, height) <= SMALL_WINDOW ? 'medium' : 'large';
  return (
    <span className="child">
      <BadgeIconButton
        ariaLabel={label}
        title={label}
        size={size}
        open={isHmt1}
        {...(typeof icon === 'string' ? { icon } : { children: icon })}
        {...props}
      />
    </span>
  );
}

import { useKit } from '../../../../ui/kit.ts';
import { useWindowSize } from '../../../../ui/useWindowSize.ts';
import { BadgeIconButton, type BadgeIconButtonProps } from '../controls/BadgeIconButton.tsx';

/** Up to this width or height the buttons are smaller. */
const SMALL_WINDOW = 375;

/** A button of the toolbar or of a top menu. */
export function ControlButton({ label, ...props }: BadgeIconButtonProps & { label: string }) {
  const { isHmt1 } = useKit();
  const { width, height } = useWindowSize();
  const size = Math.min(width, height) <= SMALL_WINDOW ? 'medium' : 'large';
  return (
    <span className="child">
      <BadgeIconButton ariaLabel={label} title={label} size={size} open={isHmt1} {...props} />
    </span>
  );
}

import { useId, type ComponentProps } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { ConferenceIcon, type IconColor } from './ConferenceIcon.tsx';

import '../../../../ui/notices/loader.css';
import './controls.css';

export interface BadgeIconButtonProps extends Omit<ComponentProps<'button'>, 'color'> {
  icon?: string;
  iconColor?: IconColor;
  /** Any CSS colour. The default is the theme's primary colour. */
  bgColor?: string;
  /** Any CSS colour. It colours the content, and an icon without a colour of its own. */
  color?: string;
  size?: 'small' | 'medium' | 'large';
  inProgress?: boolean;
  outlined?: boolean;
  badgeNumber?: number;
  badgeAnchorOrigin?: { vertical: 'top' | 'bottom'; horizontal: 'left' | 'right' };
  ariaLabel?: string;
  /** Shows the label above the button: voice glasses press what their wearer reads aloud. */
  open?: boolean;
  /** A press ends something, or others notice it at once, so on glasses the button never gets the focus by itself. */
  isFinal?: boolean;
}

const LARGEST_BADGE = 99;

/** The round button of the conference's menus and toolbars. */
export function BadgeIconButton({
  icon,
  iconColor,
  bgColor,
  color,
  size = 'medium',
  inProgress,
  outlined,
  badgeNumber = 0,
  badgeAnchorOrigin = { vertical: 'top', horizontal: 'right' },
  ariaLabel,
  open,
  isFinal,
  className = 'muiIconButton',
  style,
  children,
  ...props
}: BadgeIconButtonProps) {
  const { isHmt1 } = useKit();
  const badgeId = useId();
  const { vertical, horizontal } = badgeAnchorOrigin;
  return (
    <span className="badge-icon">
      <button
        type="button"
        aria-label={ariaLabel}
        aria-busy={inProgress}
        aria-describedby={badgeNumber > 0 ? badgeId : undefined}
        autoFocus={isHmt1 && !isFinal}
        vuzix-focus="true"
        vuzix-by-step={isFinal ? 'true' : undefined}
        {...props}
        className={`badge-icon-button is-${size} ${outlined ? 'is-outlined' : ''} ${className}`}
        style={{ backgroundColor: bgColor, color: color ?? (bgColor && '#fff'), ...style }}
      >
        {inProgress ? (
          <span className="spinner" />
        ) : (
          icon && <ConferenceIcon value={icon} color={iconColor} />
        )}
        {children && <span className={icon ? 'icon-visible' : undefined}>{children}</span>}
      </button>
      {badgeNumber > 0 && (
        <span id={badgeId} className={`badge-icon-number at-${vertical} at-${horizontal}`}>
          {badgeNumber > LARGEST_BADGE ? `${LARGEST_BADGE}+` : badgeNumber}
        </span>
      )}
      {open && (
        <span className="badge-icon-tooltip" role="tooltip">
          {ariaLabel || 'No Titel'}
        </span>
      )}
    </span>
  );
}

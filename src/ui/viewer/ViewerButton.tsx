import type { TooltipProps } from '@mui/material/Tooltip';

import { ControlledTooltip } from '../cards/ControlledTooltip.tsx';
import { Icon } from '../icons/Icon.tsx';

interface ViewerButtonProps {
  icon: string;
  /** Its name, and the words that press it. */
  phrase: string;
  showsPhrase: boolean;
  placement: TooltipProps['placement'];
  className?: string;
  onPress(): void;
}

/** Lies on any picture, so it brings its own dark ground. */
export function ViewerButton(props: ViewerButtonProps) {
  const { icon, phrase, showsPhrase, placement, className = '', onPress } = props;
  return (
    <ControlledTooltip
      title={phrase}
      open={showsPhrase}
      placement={placement}
      item={
        <button
          type="button"
          className={`viewer-button ${className}`}
          aria-label={phrase}
          onClick={onPress}
          vuzix-focus="true"
        >
          <Icon name={icon} size={32} />
        </button>
      }
    />
  );
}

import { ControlledTooltip } from '../cards/ControlledTooltip.tsx';
import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';

import '../settles.css';
import './floatingButtonColumn.css';

interface FloatingButton {
  icon: string;
  /** Its name; on voice glasses it stands beside the button. */
  text: string;
  /** Tells buttons of the same name apart. */
  description?: string;
  onClick(): void;
  lightenOnHover?: boolean;
  darkenOnHover?: boolean;
}

/** Round buttons above each other at the lower right of the window. */
export function FloatingButtonColumn({ buttons }: { buttons: FloatingButton[] }) {
  const { isHmt1 } = useKit();
  return (
    <div className={`floating-button-column ${isHmt1 ? 'is-hmt1' : ''}`}>
      {buttons.map(({ icon, text, description, onClick, lightenOnHover, darkenOnHover }) => {
        const hover = lightenOnHover ? 'lightens' : darkenOnHover ? 'darkens' : '';
        const button = (
          <button
            type="button"
            // The button may appear under a finger that taps twice at what stood there.
            className={`settles ${hover}`}
            aria-label={description && !isHmt1 ? `${text}: ${description}` : text}
            autoFocus={isHmt1}
            onClick={() => onClick()}
            vuzix-focus="true"
          >
            <Icon name={icon} />
          </button>
        );
        return (
          <ControlledTooltip key={icon + text} item={button} title={text} open={isHmt1} placement="left" />
        );
      })}
    </div>
  );
}

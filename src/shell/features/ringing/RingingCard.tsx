import { use, type ComponentProps, type ReactNode } from 'react';

import { TitleId } from '../../../ui/dialogs/titleId.ts';
import { useSettling } from '../../../ui/hooks/useSettling.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { RingAnimation } from '../../components/RingAnimation.tsx';

import './ringing.css';
import '../../../ui/settles.css';

interface RingingCardProps {
  heading: string;
  text: string;
  isRinging: boolean;
  details?: ReactNode;
  /** The other side has called. */
  isUnasked?: boolean;
  /** The answers. */
  children: ReactNode;
}

/** The other side of a call that rings. */
export function RingingCard(props: RingingCardProps) {
  const { heading, text, isRinging, details, isUnasked, children } = props;
  const { isSettling, onKeyDownCapture } = useSettling(String(isRinging));
  return (
    <>
      <div className="ringing-party">
        <RingAnimation play={isRinging} />
        <div className="ringing-words">
          <h2 id={use(TitleId)} title={heading}>
            {heading}
          </h2>
          <output>{text}</output>
          {details}
        </div>
      </div>
      <div
        className={`ringing-answers ${isSettling ? 'is-settling' : ''} ${isUnasked ? 'settles' : ''}`}
        onKeyDownCapture={onKeyDownCapture}
      >
        {children}
      </div>
    </>
  );
}

export function RingingButton({
  icon,
  className = '',
  children,
  ...props
}: ComponentProps<'button'> & { icon: string }) {
  return (
    <button type="button" {...props} className={`stage-button ${className}`} vuzix-focus="true">
      <Icon name={icon} size={28} />
      {children}
    </button>
  );
}

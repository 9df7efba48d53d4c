import { use, type ComponentProps, type ReactNode } from 'react';

import { TitleId } from '../../../ui/dialogs/titleId.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { RingAnimation } from '../../components/RingAnimation.tsx';

import './ringing.css';

interface RingingCardProps {
  heading: string;
  text: string;
  isRinging: boolean;
  details?: ReactNode;
  /** The answers. */
  children: ReactNode;
}

/** The other side of a call that rings. */
export function RingingCard({ heading, text, isRinging, details, children }: RingingCardProps) {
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
      <div className="ringing-answers">{children}</div>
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

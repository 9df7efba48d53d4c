import type { ReactNode } from 'react';

import type { MicrophoneButton } from '../protocol/conference.ts';
import { ElapsedTime } from './ElapsedTime.tsx';
import { StageButton } from './StageButton.tsx';

import './callStrip.css';

interface CallStripProps {
  /** The start of the call. */
  since?: number | null;
  /** None where the member may not switch it. */
  microphone?: MicrophoneButton;
  onMicrophone(): void;
  hangUpLabel: string;
  onHangUp(): void;
  /** What is to be known of the call besides. */
  children?: ReactNode;
}

/** What stays in reach of a call whose screen is covered: at the edge of the dialog that covers it. */
export function CallStrip(props: CallStripProps) {
  const { since, microphone, onMicrophone, hangUpLabel, onHangUp, children } = props;
  return (
    <div className="call-strip dark-mode">
      <div role="timer">
        <ElapsedTime since={since} />
      </div>
      {microphone && (
        <StageButton
          icon={microphone.icon}
          label={microphone.label}
          title={microphone.title}
          className={`is-lasting ${microphone.isWarning ? 'is-warning' : ''}`}
          aria-pressed={microphone.isPressed}
          aria-busy={microphone.isBusy}
          disabled={microphone.isDisabled}
          aria-disabled={microphone.isHeld || undefined}
          isFinal
          onClick={onMicrophone}
        />
      )}
      <StageButton icon="call_end" label={hangUpLabel} className="hang-up" isFinal onClick={onHangUp} />
      {children}
    </div>
  );
}

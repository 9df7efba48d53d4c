import { ElapsedTime } from '../../../../ui/ElapsedTime.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './controls.css';

interface CallTimerProps {
  /** The start of the call, in milliseconds since 1970. */
  time?: number | null;
  isRecording?: boolean;
}

export function CallTimer({ time, isRecording }: CallTimerProps) {
  const t = useTexts();
  return (
    <div className="timer" role="timer">
      {isRecording && (
        <>
          <span className="circle active" />
          <span className="visually-hidden">{t('conference.stream-selection.dialog.title')}</span>
        </>
      )}
      <ElapsedTime since={time} />
    </div>
  );
}

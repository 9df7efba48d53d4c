import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { useIsListening } from './useVoice.ts';

import './voiceCommandChips.css';

/** A phrase and what it does; without an action it only tells what can be said. */
export type Tooltip = readonly [phrase: string, action?: () => void];

/** The phrases that a view understands, to read, say or press. The HMT-1 listens for whatever is written on screen. */
export function VoiceCommandChips({ tooltips }: { tooltips: readonly Tooltip[] }) {
  const { isHmt1, isVuzix } = useKit();
  const isListening = useIsListening();
  if (!isHmt1 && !isListening) return null;

  return (
    <div className={`voice-command-chips${isHmt1 || isVuzix ? ' on-glasses' : ''}`}>
      {tooltips.map(([phrase, action]) =>
        action ? (
          <button key={phrase} type="button" onClick={action} vuzix-focus="true">
            <VoiceHint phrase={phrase} />
          </button>
        ) : (
          <VoiceHint key={phrase} phrase={phrase} />
        ),
      )}
    </div>
  );
}

/** Words that can be said. It stands in the page, where it covers nothing. */
export function VoiceHint({ phrase, className = '' }: { phrase: string; className?: string }) {
  return (
    <span className={`voice-command-chip ${className}`}>
      <Icon name="record_voice_over" size={16} />
      {phrase}
    </span>
  );
}

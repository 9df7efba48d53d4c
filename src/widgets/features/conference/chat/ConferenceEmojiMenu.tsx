import { useState, type KeyboardEvent } from 'react';

import { useTexts } from '../../../app/useWidgets.ts';
import { conferenceChatEmojis } from './conferenceChatEmojis.ts';
import { keepFocus, stepFocus } from './focus.ts';

/** In px, with its margins. */
const CELL = 40;

function walk(event: KeyboardEvent) {
  const row = Math.floor(event.currentTarget.clientWidth / CELL);
  stepFocus(event, '.emoji', { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -row, ArrowDown: row });
}

export function ConferenceEmojiMenu({ onPick }: { onPick(emoji: string): void }) {
  const t = useTexts();
  const [tabStop, setTabStop] = useState(conferenceChatEmojis[0]);
  return (
    <div className="emoji-menu">
      <div
        className="content-wrapper"
        role="toolbar"
        tabIndex={-1}
        aria-label={t('conference.chat.emoji')}
        onKeyDown={walk}
      >
        {conferenceChatEmojis.map((emoji) => (
          <button
            key={emoji}
            type="button"
            className="emoji"
            tabIndex={emoji === tabStop ? 0 : -1}
            onFocus={() => setTabStop(emoji)}
            onMouseDown={keepFocus}
            onClick={() => onPick(emoji)}
          >
            {emoji}
          </button>
        ))}
      </div>
    </div>
  );
}

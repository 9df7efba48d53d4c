import TextareaAutosize from '@mui/material/TextareaAutosize';
import { useRef, useState, type KeyboardEvent } from 'react';

import { withEmoji } from '../../../../shared/texts/chatText.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { ConferenceEmojiMenu } from './ConferenceEmojiMenu.tsx';
import { keepFocus } from './focus.ts';

/** It keeps what is typed to itself, so that a key doesn't draw the list again. */
export function ChatInput({ onSend }: { onSend(text: string): void }) {
  const t = useTexts();
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState('');
  const [hasEmojiMenu, setEmojiMenu] = useState(false);

  function send() {
    if (!text.trim()) return;
    onSend(text);
    setText('');
    setEmojiMenu(false);
    field.current?.focus();
  }

  function pressKey(event: KeyboardEvent) {
    // While a word is put together from several keys, Enter only confirms it.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  }

  return (
    <>
      {hasEmojiMenu && <ConferenceEmojiMenu onPick={(emoji) => setText(withEmoji(text, emoji))} />}
      <div className="chat-input">
        <IconButton
          icon={hasEmojiMenu ? 'keyboard' : 'mood'}
          label={t('conference.chat.emoji')}
          aria-expanded={hasEmojiMenu}
          onMouseDown={keepFocus}
          onClick={() => setEmojiMenu(!hasEmojiMenu)}
        />
        <TextareaAutosize
          ref={field}
          className="chat-input-textfield"
          maxRows={6}
          maxLength={1024}
          autoComplete="off"
          enterKeyHint="send"
          dir="auto"
          placeholder={t('conference.chat.input.placeholder')}
          aria-label={t('conference.chat.input')}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={pressKey}
          vuzix-focus="true"
        />
        <IconButton icon="send" label={t('conference.chat.send')} onMouseDown={keepFocus} onClick={send} />
      </div>
    </>
  );
}

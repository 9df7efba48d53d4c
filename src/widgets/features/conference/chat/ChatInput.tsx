import TextareaAutosize from '@mui/material/TextareaAutosize';
import { useEffect, useRef, useState, type KeyboardEvent } from 'react';

import { state } from '../../../../shared/state.ts';
import { withEmoji } from '../../../../shared/texts/chatText.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { ConferenceEmojiMenu } from './ConferenceEmojiMenu.tsx';
import { keepFocus } from './focus.ts';

/**
 * The text that is typed and not sent. It is kept until the call is over, since the chat closes at a touch, and when a
 * board opens.
 */
const createUnsentText = () => state({ callID: '', text: '' });

/** Only this component follows what is typed, so that a key doesn't draw the list of messages again. */
export function ChatInput({ callID, onSend }: { callID: string; onSend(text: string): void }) {
  const t = useTexts();
  const { isMobile } = useKit();
  const field = useRef<HTMLTextAreaElement>(null);
  const unsent = useService(createUnsentText);
  const typed = useValue(unsent);
  const text = typed.callID === callID ? typed.text : '';
  const setText = (text: string) => unsent.set({ callID, text });
  const [hasEmojiMenu, setEmojiMenu] = useState(false);

  // On a phone the keyboard would cover the messages.
  useEffect(() => void (isMobile || field.current?.focus()), [isMobile]);

  function send() {
    if (!text.trim()) return;
    onSend(text);
    setText('');
    setEmojiMenu(false);
    field.current?.focus();
  }

  function pressKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return;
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

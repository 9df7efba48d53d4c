import { useEffect, useLayoutEffect, useRef, type KeyboardEvent } from 'react';

import { LONGEST_MESSAGE } from '../../../../protocol/chat.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { minutesAndSeconds } from '../dates.ts';
import type { Typing } from '../view/typing.ts';
import { isSendEnabled, isTooLong, type ChatDraft } from './draft.ts';
import { LONGEST_RECORDING } from './voiceNote.ts';

import './writing.css';

interface InputRowProps {
  draft: ChatDraft;
  typing: Typing;
  paused: boolean;
}

export function InputRow(props: InputRowProps) {
  const t = useTexts();
  const { voice } = props.draft;
  const seconds = useValue(voice.seconds);
  if (seconds === null) return <Writing {...props} />;
  return (
    <div className="chat-input">
      <IconButton icon="delete" label={t('general.button.cancel')} onClick={voice.cancel} />
      <span className="chat-recording" role="timer" aria-label={t('directive.chat.recording')}>
        {`${minutesAndSeconds(seconds)} / ${minutesAndSeconds(LONGEST_RECORDING)}`}
      </span>
      <IconButton
        className="chat-send"
        icon="send"
        label={t('general.button.send')}
        autoFocus
        onClick={() => void voice.finish()}
      />
    </div>
  );
}

function Writing({ draft, typing, paused }: InputRowProps) {
  const { app, host, platform } = useShell();
  const t = useTexts();
  const { offline } = useValue(app.stateChanges);
  const written = useValue(draft.written);
  const input = useRef<HTMLTextAreaElement>(null);
  const { text, isDropZoneVisible } = written;
  const records = !isSendEnabled(written) && !isDropZoneVisible && draft.voice.isSupported();

  useLayoutEffect(() => {
    const { current: field } = input;
    if (!field) return;
    field.style.height = '';
    if (text) field.style.height = `${field.scrollHeight}px`;
  }, [text]);

  useEffect(() => {
    if (paused) return;
    const takeKey = ({ key, metaKey, ctrlKey, target }: globalThis.KeyboardEvent) => {
      const { current: field } = input;
      if (!field || metaKey || ctrlKey || !(target instanceof Element)) return;
      // Keys that move the focus or press a control remain theirs, as do those of a dialog above.
      const isLetter = key.length === 1 && !(key === ' ' && target.matches('button, input'));
      const isHere = field.closest('[role="dialog"]')?.parentElement?.contains(target) ?? true;
      if (isHere && (isLetter || key === 'Enter')) typing.press(key);
      if (isHere && isLetter) field.focus();
    };
    document.addEventListener('keydown', takeKey);
    return () => document.removeEventListener('keydown', takeKey);
  }, [paused, typing]);

  function send() {
    draft.send();
    // Otherwise a phone's keyboard would go on with the word that it was suggesting.
    if (platform.isPhoneApp) input.current?.blur();
    input.current?.focus();
  }

  function sendByEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey || isComposing(event.nativeEvent) || platform.isPhoneApp)
      return;
    event.preventDefault();
    send();
  }

  return (
    <>
      {isTooLong(text) && (
        <small className="chat-too-long" role="alert">
          {t('directive.chat.error.tooLong', { num: LONGEST_MESSAGE })}
        </small>
      )}
      <div className="chat-input">
        <IconButton
          icon="add"
          label={t('directive.chat.attach')}
          aria-expanded={isDropZoneVisible}
          disabled={offline}
          onClick={isDropZoneVisible ? draft.hideDropZone : draft.showDropZone}
        />
        <label className="chat-field">
          <textarea
            ref={input}
            rows={1}
            dir="auto"
            value={text}
            placeholder={t('directive.chat.placeholder')}
            aria-label={t('directive.chat.placeholder')}
            aria-invalid={isTooLong(text)}
            // A phone's keyboard would cover what one has come to read.
            autoFocus={!platform.iOS && !platform.android}
            onKeyDown={sendByEnter}
            onPaste={(event) => {
              const files = [...event.clipboardData.files];
              if (files.length === 0 || event.clipboardData.getData('text/plain') || offline) return;
              event.preventDefault();
              draft.showDropZone();
              void draft.attach(files);
            }}
            onChange={({ target }) => {
              draft.write(target.value);
              // Keyboards on the screen name no keys.
              typing.press();
            }}
          />
        </label>
        {platform.isPhoneApp && host.takePhoto && (
          <IconButton
            icon="photo_camera"
            label={t('directive.chat.photo')}
            onClick={() => void draft.sendPhoto()}
          />
        )}
        <IconButton
          className="chat-send"
          icon={records ? 'mic' : 'send'}
          label={t(records ? 'directive.chat.record' : 'general.button.send')}
          onClick={records ? () => void draft.voice.recordVoice() : send}
        />
      </div>
    </>
  );
}

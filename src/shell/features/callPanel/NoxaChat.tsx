import { useEffect, useLayoutEffect, useRef, useState, type FormEvent } from 'react';

import { UNREGISTERED_NAME } from '../../../protocol/connection.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createChatProvider, LONGEST_MESSAGE, type LogEntry } from './chatProvider.ts';

const infoLine = ({ date, from: { id, name } }: LogEntry) =>
  `${new Date(date).toTimeString().slice(0, 8)} - ${name === UNREGISTERED_NAME ? `${name} (${id})` : name}`;

const isLandscapeIpad = () => innerWidth === 1024 && screen.width === 768 && devicePixelRatio === 2;

/** Nothing opens it: in a call people write in `widgets/features/conference/chat/`. */
export function NoxaChat() {
  const { app, callControl, platform, service } = useShell();
  const { messageLog, sendChatMessage } = service(createChatProvider);
  const t = useTexts();
  const entries = useValue(messageLog);
  const log = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const [hasFocus, setFocus] = useState(false);

  useLayoutEffect(() => {
    if (log.current && entries.length > 0) log.current.scrollTop = log.current.scrollHeight;
  }, [entries]);
  useEffect(() => app.onEvent('orientation', () => input.current?.blur()), [app]);

  function send(event: FormEvent) {
    event.preventDefault();
    if (!text.trim()) return;
    sendChatMessage(text);
    setText('');
  }

  // The keyboard of iOS 12 covers the page instead of shortening it.
  const isCovered = hasFocus && platform.iOSApp && Math.floor(platform.iOSVersion / 10) === 12;
  const markers = isCovered ? `is-ios ${isLandscapeIpad() ? 'is-landscape' : ''}` : '';
  const placeholder = t('views.conference.sidenav.placeholder.message');
  return (
    <div className={`call-chat ${markers}`}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll it */}
      <div ref={log} role="log" aria-label={t('views.conference.sidenav.label.chat')} tabIndex={0}>
        {entries.length === 0 && (
          <ListNotice icon="communication:chat" text={t('views.conference.sidenav.text.noMessages')} />
        )}
        {entries.map((entry) => (
          <p key={entry.number} className={callControl.isOwn(entry.from) ? 'is-own' : undefined}>
            {entry.chatMessage}
            <small>{infoLine(entry)}</small>
          </p>
        ))}
      </div>
      <form onSubmit={send}>
        <input
          ref={input}
          value={text}
          maxLength={LONGEST_MESSAGE}
          placeholder={placeholder}
          aria-label={placeholder}
          onChange={(event) => setText(event.target.value)}
          onFocus={() => setFocus(true)}
          onBlur={() => setFocus(false)}
        />
        <IconButton icon="content:send" label={t('general.button.send')} onClick={send} />
      </form>
    </div>
  );
}

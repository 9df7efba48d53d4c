import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { createChatService } from '../chatService.ts';
import type { Chat } from '../rules.ts';

/** In ms: between two notices, until one is taken back, and until that of somebody who lost the line lapses. */
const PACE = 1000;
const REST = 3000;
const LAPSE = 5000;

export type Typing = ReturnType<typeof createTyping>;

/** Tells the others of the open chat that this user is typing, and shows who of them is. */
export function createTyping({ broadcasts, service }: Pick<Shell, 'broadcasts' | 'service'>, chat: Chat) {
  const { sendTyping } = service(createChatService);
  const participants = chat.participants.flatMap(({ user }) => user ?? []);
  const other = state('');
  let toldAt = -Infinity;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let lapsing: ReturnType<typeof setTimeout> | undefined;

  const tell = (typing: boolean) => sendTyping({ chat: chat._id, participants, typing });

  function stop() {
    clearTimeout(resting);
    resting = undefined;
    tell(false);
  }

  return {
    /** The name of the member who is typing; empty for nobody. */
    other,
    stop,
    press(key = '') {
      if (Date.now() - toldAt < PACE) return;
      toldAt = Date.now();
      if (key === 'Enter') return;
      tell(true);
      clearTimeout(resting);
      resting = setTimeout(stop, REST);
    },
    listen(signal: AbortSignal) {
      broadcasts.on(
        'chat:message:user:typing',
        ({ user, typing }) => {
          other.set(typing && typeof user === 'string' ? user : '');
          clearTimeout(lapsing);
          lapsing = setTimeout(() => other.set(''), LAPSE);
        },
        { signal },
      );
      signal.addEventListener('abort', () => {
        clearTimeout(lapsing);
        if (resting) stop();
      });
    },
  };
}

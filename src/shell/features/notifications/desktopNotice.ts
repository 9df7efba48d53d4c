import type { NotificationWords } from './categories.ts';

interface NoticeOptions {
  /** In ms. */
  displayTime?: number;
  requireInteraction?: boolean;
  /** Takes it away. */
  signal?: AbortSignal;
}

/** Tells somebody who looks at another window. Asks for the permission when nobody decided about it yet. */
export async function showDesktopNotice(
  { title, description }: NotificationWords,
  onClick: () => void,
  { displayTime = 3000, signal, ...options }: NoticeOptions = {},
) {
  if (!('Notification' in globalThis)) return;
  if ((await Notification.requestPermission()) !== 'granted') {
    throw new Error('Notices on the desktop are not permitted.');
  }
  if (signal?.aborted) return;
  const notice = new Notification(title, { body: description, icon: 'assets/icons/favicon.png', ...options });
  notice.addEventListener('click', () => {
    window.focus();
    notice.close();
    onClick();
  });
  setTimeout(() => notice.close(), displayTime);
  signal?.addEventListener('abort', () => notice.close());
}

import type { NotificationWords } from './categories.ts';

interface NoticeOptions {
  /** In ms. */
  displayTime?: number;
  requireInteraction?: boolean;
  /** Takes it away. */
  signal?: AbortSignal;
}

const ask = () => void Notification.requestPermission();

/** Some browsers ask only while a press is being handled, and answer "denied" at any other time. */
export function askWithNextPress(): void {
  if (globalThis.Notification?.permission === 'default')
    addEventListener('click', ask, { once: true, capture: true });
}

/** Tells somebody who looks at another window. Asks for the permission when nobody decided about it yet. */
export async function showDesktopNotice(
  { title, description }: NotificationWords,
  onClick: () => void,
  { displayTime = 3000, signal, ...options }: NoticeOptions = {},
) {
  if (!('Notification' in globalThis)) return;
  const { permission } = Notification;
  if ((permission === 'default' ? await Notification.requestPermission() : permission) !== 'granted') {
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

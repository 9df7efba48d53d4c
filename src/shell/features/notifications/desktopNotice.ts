import type { NotificationWords } from './categories.ts';

const DISPLAY_TIME = 3000;

/** Tells somebody who looks at another window. Asks for the permission when nobody decided about it yet. */
export async function showDesktopNotice({ title, description }: NotificationWords, onClick: () => void) {
  if (!('Notification' in globalThis)) return;
  if ((await Notification.requestPermission()) !== 'granted') {
    throw new Error('Notices on the desktop are not permitted.');
  }
  const notice = new Notification(title, { body: description, icon: 'assets/icons/favicon.png' });
  notice.addEventListener('click', () => {
    window.focus();
    notice.close();
    onClick();
  });
  setTimeout(() => notice.close(), DISPLAY_TIME);
}

import type { Shell } from '../../core/shell.ts';

/** The customer may answer while the expert looks at another page: the form that they left is for the next customer. */
export function forgetCustomer({ bookmarks, socket }: Pick<Shell, 'bookmarks' | 'socket'>): void {
  socket.on('callControl:CALLSTARTED', () => bookmarks.forget('PROVIDE_SERVICE'));
}

import type { Shell } from '../../core/shell.ts';

/** The customer may answer while the expert looks at another page: the form that they left is for the next customer. */
export function forgetCustomer({
  bookmarks,
  keptWork,
  socket,
}: Pick<Shell, 'bookmarks' | 'keptWork' | 'socket'>): void {
  socket.on('callControl:CALLSTARTED', () => {
    bookmarks.forget('PROVIDE_SERVICE');
    keptWork.drop('PROVIDE_SERVICE');
  });
}

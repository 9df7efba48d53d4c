import type { ListedUser } from '../../../../protocol/administration.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { Dialogs } from '../../../core/overlays/dialogs.ts';

const UserEditor = lazyPart(() => import('./UserEditor.tsx'));

/** Shows the editor above everything that is open. Resolves when the user was saved. */
export const showUserEditor = (
  dialogs: Pick<Dialogs, 'show'>,
  mode: 'new' | 'edit',
  userData: Partial<ListedUser>,
): Promise<void> =>
  dialogs.show(UserEditor, { mode, userData }, { fullscreen: true, escapeToClose: false, multiple: true });

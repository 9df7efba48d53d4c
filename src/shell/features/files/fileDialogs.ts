import type { FileRecord } from '../../../protocol/files.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Dialogs } from '../../core/overlays/dialogs.ts';
import type { DeleteResult, Removal } from './removals.ts';

const ShareDialog = lazyPart(() => import('./preview/ShareDialog.tsx'));
const DeleteDialog = lazyPart(() => import('./preview/DeleteDialog.tsx'));

type Needs = Pick<Dialogs, 'show'>;

const cancelled = () => {};

/** Lets the owner choose whom the file is shared with. `onHidden` is not called when they cancel. */
export function showShareFileDialog(
  dialogs: Needs,
  file: FileRecord,
  onHidden?: () => void,
  fullscreen = isSmallScreen(),
): void {
  dialogs.show(ShareDialog, { file }, { multiple: true, fullscreen }).then(onHidden, cancelled);
}

/** Asks, and removes the file. `onHidden` is not called when the person cancels. */
export function showDeleteDialog(
  dialogs: Needs,
  locals: { file: FileRecord; type: Removal },
  onHidden: (result: DeleteResult) => void,
  fullscreen = false,
): void {
  dialogs.show(DeleteDialog, locals, { multiple: true, fullscreen }).then(onHidden, cancelled);
}

import type { FileRecord } from '../../../protocol/files.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Dialogs } from '../../core/overlays/dialogs.ts';
import type { Shell } from '../../core/shell.ts';
import { REMOVALS, type DeleteResult, type Removal } from './removals.ts';

const ShareDialog = lazyPart(() => import('./preview/ShareDialog.tsx'));
const DeleteDialog = lazyPart(() => import('./preview/DeleteDialog.tsx'));

const cancelled = () => {};

/** Lets the owner choose whom the file is shared with. `onHidden` is not called when they cancel. */
export function showShareFileDialog(
  dialogs: Pick<Dialogs, 'show'>,
  file: FileRecord,
  onHidden?: () => void,
  fullscreen = isSmallScreen(),
): void {
  dialogs.show(ShareDialog, { file }, { multiple: true, fullscreen }).then(onHidden, cancelled);
}

/** Asks, and removes the file. `onHidden` gets the result to come; it is not called when the person cancels. */
export function showDeleteDialog(
  { dialogs, http, logger, toast }: Pick<Shell, 'dialogs' | 'http' | 'logger' | 'toast'>,
  locals: { file: FileRecord; type: Removal },
  onHidden: (removal: Promise<DeleteResult>) => void,
  fullscreen = false,
): void {
  const { request, result, failure } = REMOVALS[locals.type];
  async function remove() {
    try {
      await deleteSurely(() => http.call(request, { id: locals.file._id }));
      return result;
    } catch (error) {
      logger.error(failure, error);
      toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
      return undefined;
    }
  }
  dialogs
    .show(DeleteDialog, locals, { multiple: true, fullscreen })
    .then(() => onHidden(remove()), cancelled);
}

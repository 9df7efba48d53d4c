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

/**
 * Asks, and removes the file. `onHidden` gets the result to come, for the question may be closed sooner; it is not called
 * when the person cancels.
 */
export function showDeleteDialog(
  { dialogs, http, logger, toast }: Pick<Shell, 'dialogs' | 'http' | 'logger' | 'toast'>,
  { file, type }: { file: FileRecord; type: Removal },
  onHidden: (removal: Promise<DeleteResult>) => void,
  fullscreen = false,
): void {
  const { request, result, failure } = REMOVALS[type];
  let removal: Promise<DeleteResult> | undefined;
  const remove = () =>
    (removal ??= deleteSurely(() => http.call(request, { id: file._id })).then(
      () => result,
      (error: unknown) => {
        logger.error(failure, error);
        toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
        return undefined;
      },
    ));
  const end = () => removal && onHidden(removal);
  dialogs.show(DeleteDialog, { file, type, remove }, { multiple: true, fullscreen }).then(end, end);
}

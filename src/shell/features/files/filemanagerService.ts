import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Shell } from '../../core/shell.ts';
import type { PreviewInputs } from './preview/FilePreview.tsx';
import type { DeleteResult } from './removals.ts';

const FilePreview = lazyPart(() => import('./preview/FilePreview.tsx'));

/** Opens the preview of a file over whatever is open. */
export function createFilemanagerService({ dialogs }: Pick<Shell, 'dialogs'>) {
  return {
    showPreview(
      inputs: PreviewInputs,
      fullscreen: boolean,
      onHidden?: (result: DeleteResult) => void,
      onCancelled?: () => void,
    ): void {
      dialogs.show(FilePreview, inputs, { fullscreen, multiple: true }).then(onHidden, () => onCancelled?.());
    },
  };
}

import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { DialogOptions } from '../../core/overlays/dialogs.ts';
import type { Plugin } from '../../core/plugin.ts';
import type { Shell } from '../../core/shell.ts';

const SnapshotDialog = lazyPart(() => import('./SnapshotDialog.tsx'));

function answerSnapshotRequests({ broadcasts, dialogs }: Pick<Shell, 'broadcasts' | 'dialogs'>) {
  let shown: AbortController | undefined;
  broadcasts.on('conference:openSnapshotDialog', ({ sendTimer, onCancel }) => {
    shown?.abort();
    const { signal } = (shown = new AbortController());
    // The dialog may send its picture by itself, so the person must see it even when a call rings.
    dialogs.cancelAll();
    const options: DialogOptions = {
      plain: true,
      multiple: true,
      kind: 'mustAnswer',
      fullscreen: isSmallScreen(),
      signal,
    };
    dialogs.show(SnapshotDialog, { sendTimer }, options).catch(() => onCancel?.());
  });
}

export default { atStart: [answerSnapshotRequests] } satisfies Plugin;

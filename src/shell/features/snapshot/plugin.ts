import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Plugin } from '../../core/plugin.ts';
import type { Shell } from '../../core/shell.ts';

const SnapshotDialog = lazyPart(() => import('./SnapshotDialog.tsx'));

function answerSnapshotRequests({ broadcasts, dialogs }: Pick<Shell, 'broadcasts' | 'dialogs'>) {
  broadcasts.on('conference:openSnapshotDialog', ({ sendTimer, onCancel }) => {
    const options = { plain: true, fullscreen: isSmallScreen() };
    dialogs.show(SnapshotDialog, { sendTimer }, options).catch(() => onCancel?.());
  });
}

export default { atStart: [answerSnapshotRequests] } satisfies Plugin;

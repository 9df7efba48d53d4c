import { useValue } from '../../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useService } from '../../../app/useWidgets.ts';
import { createSnapshots } from './snapshots.ts';

const ConfirmSnapshotDialog = lazyPart(() => import('./ConfirmSnapshotDialog.tsx'));

export function SnapshotPlace() {
  const { snapShot, closeSnapshotDialog } = useService(createSnapshots);
  const shown = useValue(snapShot);
  return shown ? <ConfirmSnapshotDialog snapShot={shown} onClose={closeSnapshotDialog} /> : null;
}

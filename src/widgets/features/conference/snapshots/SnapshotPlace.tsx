import { useValue } from '../../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useService, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createSnapshots } from './snapshots.ts';

const ConfirmSnapshotDialog = lazyPart(() => import('./ConfirmSnapshotDialog.tsx'));

export function SnapshotPlace() {
  const { snapShot, closeSnapshotDialog } = useService(createSnapshots);
  const shown = useValue(snapShot);
  const callID = useWidgetsState((state) => conferenceSlice.of(state).call.callID);
  return shown?.callID === callID ? (
    <ConfirmSnapshotDialog snapShot={shown} onClose={closeSnapshotDialog} />
  ) : null;
}

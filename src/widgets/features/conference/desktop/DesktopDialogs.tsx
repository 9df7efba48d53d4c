import { useValue } from '../../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useService } from '../../../app/useWidgets.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { createRecordingController } from './recordingController.ts';

const DesktopShareSelection = lazyPart(() => import('./DesktopShareSelection.tsx'));
const RecordingSavedDialog = lazyPart(() => import('./RecordingSavedDialog.tsx'));

export function DesktopDialogs() {
  const { showElectronScreenSelection, startDesktopShare } = useService(createDeviceSwitches);
  const { recordingDialogOpen } = useService(createRecordingController);
  const isPicking = useValue(showElectronScreenSelection);
  const isSaved = useValue(recordingDialogOpen);
  return (
    <>
      {isPicking && (
        <DesktopShareSelection
          close={() => showElectronScreenSelection.set(false)}
          startScreenShare={startDesktopShare}
        />
      )}
      {isSaved && <RecordingSavedDialog onClose={() => recordingDialogOpen.set(false)} />}
    </>
  );
}

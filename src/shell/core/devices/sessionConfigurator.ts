import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';
import { audioConstraints, cameraConstraints, facingConstraints } from './constraints.ts';
import { NO_CAMERA } from './devices.ts';
import type { FacingMode } from './facingMode.ts';
import type { QOSProvider } from './speedTest.ts';

export interface SessionConfigurator {
  /** The constraints with which the conference screen opens the microphone ("audio") or the camera ("video"). */
  createSessionConfiguration(type: 'audio' | 'video'): { media: MediaStreamConstraints };
}

export function createSessionConfigurator({
  storage,
  platform,
  facingMode,
  qosProvider,
}: {
  storage: Pick<Storage, 'data' | 'getSelectedCamera' | 'getSelectedMicrophone'>;
  platform: Pick<Platform, 'iOS' | 'vuzix'>;
  facingMode: Pick<FacingMode, 'isUsingFacingMode' | 'isFrontFacing'>;
  qosProvider: Pick<QOSProvider, 'getConnectionType' | 'qualitySettings'>;
}): SessionConfigurator {
  return {
    createSessionConfiguration(type) {
      const qualitySettings = storage.data.qualitySettings ?? qosProvider.qualitySettings;
      const line = { connectionType: qosProvider.getConnectionType(), qualitySettings };
      if (type === 'audio')
        return { media: audioConstraints(storage.getSelectedMicrophone(), line, platform) };

      const camera = storage.getSelectedCamera();
      const isWanted = !camera || camera.deviceId !== NO_CAMERA.deviceId;
      return {
        media:
          facingMode.isUsingFacingMode() && isWanted
            ? facingConstraints(facingMode.isFrontFacing(), line, platform, storage.data.torchConstraints[0])
            : cameraConstraints(camera, line),
      };
    },
  };
}

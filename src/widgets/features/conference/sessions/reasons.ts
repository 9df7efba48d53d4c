import type { DeviceState, MediaType } from '../../../../protocol/conference.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createNotices } from '../notices/notices.ts';

type Platform = Widgets['platformService'];

/** Whether this runs in a browser, which asks the person for each device itself, and lets them change their mind. */
export const isInBrowser = (platform: Platform): boolean =>
  !platform.isIOSApp() && !platform.isAndroidApp() && !platform.isDesktopHost() && !platform.isSmartGlasses();

/** Says why the microphone or camera isn't on, and what helps. */
export function createReasons({
  platformService,
  service,
  shellBridge,
}: Pick<Widgets, 'platformService' | 'service' | 'shellBridge'>) {
  const { showCustomSnackbar } = service(createNotices);
  return (type: MediaType, device: DeviceState): void => {
    const isForShell = device === 'refused' ? isInBrowser(platformService) : device !== 'busy';
    if (isForShell) shellBridge.send('conference:device-trouble', { type, device });
    else if (type === 'video') showCustomSnackbar('CAM_ERROR_ACCESS');
    else showCustomSnackbar(device === 'busy' ? 'MIC_BUSY' : 'MIC_ERROR_ACCESS');
  };
}

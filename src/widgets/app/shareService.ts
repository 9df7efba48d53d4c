import type { ShellBridge } from './bridge.ts';
import type { Logger } from './logger.ts';
import type { PlatformService } from './platform.ts';

interface Needs {
  shellBridge: Pick<ShellBridge, 'send'>;
  platformService: Pick<PlatformService, 'getSocialSharing'>;
  logger: Pick<Logger, 'error'>;
}

export type ShareRecord = Record<'message' | 'subject' | 'url' | 'chooserTitle', string>;

/** Opens the device's share sheet, unless one of the texts is empty. */
export async function shareService(
  { shellBridge, platformService, logger }: Needs,
  content: ShareRecord,
): Promise<void> {
  if (!Object.values(content).every(Boolean)) return;
  const { subject, message, url } = content;
  const plugin = platformService.getSocialSharing();
  // The share sheet pauses the phone app; its connection stays.
  shellBridge.send('update-app-state-intent', { inIntent: true });
  try {
    await (plugin
      ? new Promise((done, fail) => plugin.shareWithOptions(content, done, fail))
      : navigator.share({ title: subject, text: message, url }));
  } catch (error) {
    logger.error('Error while sharing: ', error);
  } finally {
    shellBridge.send('update-app-state-intent', { inIntent: false });
  }
}

import type { ShellBridge } from '../../../app/bridge.ts';
import type { Logger } from '../../../app/logger.ts';
import type { PlatformService } from '../../../app/platform.ts';
import type { Settings } from '../../../app/settingsSlice.ts';
import type { TextTable } from '../../../app/translations.ts';

interface Needs {
  shellBridge: Pick<ShellBridge, 'send'>;
  platformService: Pick<PlatformService, 'host' | 'getSocialSharing'>;
  logger: Pick<Logger, 'error'>;
}

type Identity = Pick<Settings, 'appName' | 'serviceID' | 'servicePassword'>;

/** What the customer sends to the expert: number and password to read, and a link that fills them in. */
export function shareMessage(
  { appName, serviceID, servicePassword }: Identity,
  server: string,
  t: TextTable,
) {
  const named = (key: string) => t(`receive.service.label.${key}`, { '{{appName}}': appName ?? '' });
  return {
    subject: named('subject'),
    chooserTitle: named('chooserTitle'),
    message:
      `${named('shareInformation')}: \n \n ${named('serviceNumber')}: ${serviceID}\n ` +
      `${named('password')}: ${servicePassword}\n\n`,
    url: `${server}/provide-service/${serviceID}/${servicePassword}`,
  };
}

export async function shareService(
  { shellBridge, platformService, logger }: Needs,
  content: ReturnType<typeof shareMessage>,
): Promise<void> {
  const { subject, message, url } = content;
  const plugin = platformService.getSocialSharing();
  // The share sheet pauses the phone app; its connection stays.
  shellBridge.send('update-app-state-intent', { inIntent: true });
  try {
    await (plugin
      ? new Promise((done, fail) => plugin.shareWithOptions(content, done, fail))
      : navigator.share({ title: subject, text: message, url }));
  } catch (error) {
    const isCancelled = error instanceof Error && error.name === 'AbortError';
    if (!isCancelled) logger.error('Error while sharing: ', error);
  } finally {
    shellBridge.send('update-app-state-intent', { inIntent: false });
  }
}

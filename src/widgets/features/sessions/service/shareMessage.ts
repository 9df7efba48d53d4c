import type { Settings } from '../../../app/settings/settingsSlice.ts';
import type { ShareRecord } from '../../../app/shareService.ts';
import type { TextTable } from '../../../app/translations.ts';

type Identity = Pick<Settings, 'appName' | 'serviceID' | 'servicePassword'>;

/** What the customer sends to the expert: number and password to read, and a link that fills them in. */
export function shareMessage(
  { appName, serviceID, servicePassword }: Identity,
  server: string,
  t: TextTable,
): ShareRecord {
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

import { useEffect, useState } from 'react';

import { copyText } from '../../../shared/copyText.ts';
import { readableNumber, NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../shared/rules/serviceNumber.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { ServiceNumberField } from '../../../ui/inputs/ServiceNumberField.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import type { ServiceInformation } from '../../core/connection.ts';
import type { Shell } from '../../core/shell.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ServiceTabs } from './ServiceTabs.tsx';

import './service.css';

/**
 * This client's number and password, for the customer to read out, copy or share.
 * Nothing opens it: people use `widgets/features/sessions/service/`.
 */
export default function Main() {
  const shell = useShell();
  const { app, broadcasts, feature, platform, router, storage, toast } = shell;
  const t = useTexts();
  const { offline } = useValue(app.stateChanges);
  const { serviceId, servicePassword } = useServiceInformation(shell);
  const isReady = Boolean(serviceId && servicePassword);
  const isElsewhere = storage.states.hostnameMissmatch;

  useEffect(
    () =>
      broadcasts.on('callControl:notFoundAnymore', () => {
        toast.show({ text: 'views.main.text.notification.callEnded' });
      }),
    [broadcasts, toast],
  );

  const copy = async (label: string, value: string) => {
    if (platform.vuzix) return;
    try {
      await copyText(readableNumber(value));
      toast.show({ text: copiedText(shell, label) });
    } catch {
      toast.show({ text: 'general.label.notCopied', type: 'error' });
    }
  };
  const field = (label: string, value: string, length: number) => (
    <ServiceNumberField
      label={t(label)}
      value={value}
      length={length}
      onClick={({ currentTarget }) => {
        currentTarget.select();
        void copy(label, value);
      }}
    />
  );

  const scanner = feature.getFeature('QR_CODE_SCANNER');
  return (
    <section className="service-page">
      <h1>{t('state.title.getService')}</h1>
      {feature.getFeature('PROVIDE_SERVICE').isAccessable() && <ServiceTabs current="GET_SERVICE" />}
      {isReady && field('views.main.label.serviceNumber', serviceId, NUMBER_LENGTH)}
      {isReady && field('views.main.label.password', servicePassword, PASSWORD_LENGTH)}
      {isReady && isElsewhere && <p>{t('general.label.hostnameMissmatch')}</p>}
      {!isReady && (offline || isElsewhere) && (
        <p role="alert">
          <Icon name="alert:warning" /> {t('general.label.systemNotReachable')}
        </p>
      )}
      {!isReady && !offline && !isElsewhere && <Loader size="big" />}
      {isReady && !platform.vuzix && scanner.isAccessable() && (
        <button type="button" className="button" onClick={() => void router.go('QR_CODE_SCANNER')}>
          <Icon name={scanner.icon ?? ''} />
          {t('views.main.button.scanCode')}
        </button>
      )}
      {isReady && !platform.vuzix && app.canShare() && (
        <button type="button" className="button" onClick={() => app.share(shareOptions(shell))}>
          <Icon name="social:share" />
          {t('views.main.button.shareInformation')}
        </button>
      )}
    </section>
  );
}

/** This client's service number and password, which change after each session. */
function useServiceInformation({ broadcasts, connection }: Shell): ServiceInformation {
  const [information, setInformation] = useState(connection.serviceInformation);
  useEffect(
    () =>
      broadcasts.on('connection:refreshedServiceInformation', () =>
        setInformation({ ...connection.serviceInformation }),
      ),
    [broadcasts, connection],
  );
  return information;
}

/** In Russian the verb comes first. */
export function copiedText(
  { texts }: { texts: Pick<Shell['texts'], 'language' | 't'> },
  label: string,
): string {
  const words = [texts.t(label), texts.t('views.main.toast.copied')];
  return (texts.language.get() === 'ru' ? words.toReversed() : words).join('');
}

function shareOptions({
  connection,
  storage,
  texts: { t },
}: Pick<Shell, 'connection' | 'storage' | 'texts'>) {
  const { serviceId, servicePassword } = connection.serviceInformation;
  const { name } = storage.app;
  const number = `${t('views.main.label.serviceNumber')}: ${serviceId}`;
  const password = `${t('views.main.label.password')}: ${servicePassword}`;
  return {
    message: `${t('views.main.text.shareInformation')}${name}: \n \n ${number}\n ${password}\n\n`,
    subject: name + t('views.main.text.subject'),
    url: `${storage.data.credentials.hostname}/provide-service/${serviceId}/${servicePassword}`,
    chooserTitle: t('views.main.text.chooserTitle'),
  };
}

import { useRef } from 'react';

import { NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/rules/serviceNumber.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ServiceNumberField } from '../../../../ui/inputs/ServiceNumberField.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ThemedSnackbarProvider } from '../../../../ui/notices/ThemedSnackbarProvider.tsx';
import { shareService } from '../../../app/shareService.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { shareMessage } from './shareMessage.ts';

/** The device's own number and password, which the customer passes on to an expert. */
export function ReceiveServiceForm() {
  const widgets = useWidgets();
  const { platformService, shellBridge, createLogger } = widgets;
  const t = useTexts();
  const settings = useWidgetsState(({ settings }) => settings);
  const hint = t('receive.service.label.hint');

  const share = () =>
    shareService(
      { ...widgets, logger: createLogger('Receive Service') },
      shareMessage(settings, platformService.host.url, t),
    );

  return (
    <ThemedSnackbarProvider maxSnack={1}>
      <section id="receive-info-form" className="receive-info-form">
        <CopyField
          label={t('provide.servicenumber')}
          value={settings.serviceID ?? ''}
          length={NUMBER_LENGTH}
          confirmation={t('provide.receiveService.snackbar.servicenumber')}
        />
        <CopyField
          label={t('provide.password')}
          value={settings.servicePassword ?? ''}
          length={PASSWORD_LENGTH}
          confirmation={t('provide.receiveService.snackbar.password')}
        />
        {hint && <p>{hint}</p>}
        {platformService.canScan() && (
          <button
            type="button"
            className="button"
            vuzix-focus="true"
            onClick={() => shellBridge.send('remote-service:redirect-to-qr-scanner', {})}
          >
            <Icon name="qr_code_scanner" />
            {t('general.label.scanQRCode')}
          </button>
        )}
        {platformService.canShare() && (
          <button
            type="button"
            className="button is-primary"
            vuzix-focus="true"
            autoFocus={platformService.isHmt1()}
            // They come with the connection.
            disabled={!settings.serviceID || !settings.servicePassword}
            onClick={() => void share()}
          >
            <Icon name="share" />
            {t('provide.button.shareInformation')}
          </button>
        )}
      </section>
    </ThemedSnackbarProvider>
  );
}

interface CopyFieldProps {
  label: string;
  value: string;
  length: number;
  confirmation: string;
}

function CopyField({ confirmation, ...field }: CopyFieldProps) {
  const { platformService } = useWidgets();
  const t = useTexts();
  const { notify } = useKit();
  const input = useRef<HTMLInputElement>(null);

  const copy = async () => {
    if (!input.current || !(await copyFrom(input.current))) return;
    // In the phone app a selection would bring up the system's own menu.
    if (!platformService.hasPhoneHost()) input.current?.select();
    notify(confirmation, 'default');
  };

  return (
    <ServiceNumberField
      {...field}
      inputRef={input}
      onClick={() => void copy()}
      action={
        // Glasses have nowhere to paste it.
        !platformService.isSmartGlasses() && (
          <IconButton
            icon="content_copy"
            label={`${t('provide.receiveService.button.copy')}: ${field.label}`}
            onClick={() => void copy()}
          />
        )
      }
    />
  );
}

/** Browsers offer the clipboard to secure pages only; the older command copies what is selected. */
async function copyFrom(input: HTMLInputElement): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(input.value);
    return true;
  } catch {
    input.select();
    return document.execCommand('copy');
  }
}

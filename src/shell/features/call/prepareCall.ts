import type { Shell } from '../../core/shell.ts';

type Needs = Pick<Shell, 'detectDevices' | 'deviceSettings' | 'logger' | 'pages' | 'texts' | 'toast'>;

/** After a pause browsers need up to a second to find the cameras. */
async function findDevices({ detectDevices, deviceSettings, texts, toast }: Needs) {
  const [device] = await detectDevices.replaceInaccessibleDevices();
  if (device) {
    await texts.whole();
    const page = texts.t('feature.title.peripheral_settings');
    const text = texts.t('dialog.selectCamera.text.absent', { device: device.label, page });
    toast.show({ text, icon: 'alert:warning', delay: 8000 });
  }
  await deviceSettings.refresh();
}

/** For a client about to enter a call: begins what would cost two waiting people time later. */
export function prepareCall(needs: Needs, onMissing: (error: unknown) => void = needs.logger.error): void {
  const { logger, pages } = needs;
  pages.load('conference').catch(onMissing);
  findDevices(needs).catch(logger.error);
}

import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import type { Shell } from '../../core/shell.ts';

type Needs = Pick<Shell, 'detectDevices' | 'deviceSettings' | 'logger' | 'pages' | 'texts' | 'toast'>;

export async function tellAbsent(
  { texts, toast }: Pick<Needs, 'texts' | 'toast'>,
  ...devices: MediaDeviceEntry[]
): Promise<void> {
  await texts.whole();
  const page = texts.t('feature.title.peripheral_settings');
  const device = devices.map(({ label }) => label).join(', ');
  const text = texts.t('dialog.selectCamera.text.absent', { device, page });
  toast.show({ text, icon: 'alert:warning', delay: 8000 });
}

/** Tells of chosen devices that are gone, and takes none in their place. */
export async function followDevices(needs: Pick<Needs, 'detectDevices' | 'texts' | 'toast'>): Promise<void> {
  const gone = await needs.detectDevices.replaceInaccessibleDevices();
  if (gone.length > 0) void tellAbsent(needs, ...gone);
}

/** After a pause browsers need up to a second to find the cameras. */
async function findDevices(needs: Needs) {
  const { detectDevices } = needs;
  await detectDevices.replaceInaccessibleDevices();
  // Each call tells of them anew.
  const gone = (['video', 'audio'] as const).flatMap((type) => detectDevices.absent(type) ?? []);
  if (gone.length > 0) void tellAbsent(needs, ...gone);
  await needs.deviceSettings.refresh();
}

/** Begins, before a client enters a call, what would cost two waiting people time later. */
export function prepareCall(needs: Needs, onMissing: (error: unknown) => void = needs.logger.error): void {
  const { logger, pages } = needs;
  pages.load('conference').catch(onMissing);
  findDevices(needs).catch(logger.error);
}

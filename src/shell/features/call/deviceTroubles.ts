import { permissionFor } from '../../../media/permission.ts';
import type { DeviceState, MediaType } from '../../../protocol/conference.ts';
import type { Shell } from '../../core/shell.ts';
import { tellAbsent } from './prepareCall.ts';

const READING_TIME = 12_000;
const NAMES = { audio: 'microphone', video: 'camera' } as const;
const NONE = {
  audio: 'dialog.selectCamera.option.noMicrophone',
  video: 'dialog.selectCamera.option.noCamera',
};

/** Says why a call goes without the microphone or camera, and how it comes on. */
export async function tellTrouble(
  { detectDevices, platform, texts, toast }: Pick<Shell, 'detectDevices' | 'platform' | 'texts' | 'toast'>,
  { type, device }: { type: MediaType; device: DeviceState },
): Promise<void> {
  const name = NAMES[type];
  if (device === 'refused') {
    const hasBoth = (await permissionFor(type === 'video' ? 'audio' : 'video')) === 'denied';
    const what = hasBoth ? 'both' : name;
    toast.show({ text: `views.conference.devices.${what}.refused`, type: 'warn', delay: READING_TIME });
    return;
  }
  await detectDevices.replaceInaccessibleDevices();
  const absent = detectDevices.absent(type);
  if (absent) return tellAbsent({ texts, toast }, absent);
  // Glasses have no page to choose one.
  if (platform.vuzix) {
    toast.show({ text: NONE[type], type: 'warn' });
    return;
  }
  await texts.whole();
  const page = texts.t('feature.title.peripheral_settings');
  const text = texts.t(`views.conference.devices.${name}.missing`, { page });
  toast.show({ text, type: 'warn', delay: READING_TIME });
}

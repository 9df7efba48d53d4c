import type { MediaType } from '../../../protocol/conference.ts';
import type { Shell } from '../../core/shell.ts';

const READING_TIME = 12_000;

async function isRefused(name: 'camera' | 'microphone'): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name })).state === 'denied';
  } catch {
    // Not every browser tells.
    return false;
  }
}

/** Says which devices the browser keeps from the call, and how to allow them. `type` is the one just refused. */
export async function tellRefused(
  { platform, toast }: Pick<Shell, 'platform' | 'toast'>,
  type?: MediaType,
): Promise<void> {
  // Phone apps, glasses and the desktop program have no such sign beside an address.
  if (platform.isPhoneApp || platform.desktopApp || platform.vuzix) return;
  const [camera, microphone] = await Promise.all([isRefused('camera'), isRefused('microphone')]);
  const hasCamera = camera || type === 'video';
  const hasMicrophone = microphone || type === 'audio';
  if (!hasCamera && !hasMicrophone) return;
  const what = hasCamera && hasMicrophone ? 'both' : hasCamera ? 'camera' : 'microphone';
  toast.show({ text: `dialog.selectCamera.text.${what}.refused`, type: 'warn', delay: READING_TIME });
}

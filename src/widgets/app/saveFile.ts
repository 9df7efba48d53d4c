import { saveByLink } from '../../shared/links/saveByLink.ts';
import type { Widgets } from './widgets.ts';

/** Puts a file on the device. In the phone apps the shell does it, and tells when it fails. */
export function saveFile(
  { platformService, shellBridge }: Pick<Widgets, 'platformService' | 'shellBridge'>,
  content: Blob,
  name: string,
): void {
  if (platformService.hasPhoneHost()) shellBridge.send('file:save', { content, name });
  else saveByLink(content, name);
}

import { readFile } from 'node:fs/promises';

import { connectClient, signIn, uploadFile } from '../../platform/testing.ts';
import type { LocalPlatform } from './localPlatform.ts';
import type { Person } from './person.ts';

/** Twelve pages, "Step 1" to "Step 12", and a video of two minutes. */
const FILES = { 'manual.pdf': 'pdfviewer:syncMessage', 'clip.webm': 'videosession:syncMessage' } as const;

/** A colleague without a browser, who joins by the call's link and shares files. */
export async function joinAsSharer(platform: LocalPlatform, link: string) {
  const [callID = '', inviteID = ''] = link.split('/').slice(-2);
  const client = await connectClient(platform, { token: await signIn(platform, 'lead') });
  await client.join(callID, inviteID);
  return {
    client,
    async share(name: keyof typeof FILES, content?: string) {
      const file = new File([content ?? (await readFile(`e2e/files/${name}`))], name, {
        type: name.endsWith('.pdf') ? 'application/pdf' : 'video/webm',
      });
      const fileID = await uploadFile(platform, client.token, file);
      const url = `${platform.address}/api/files/sharedFileInCall/${callID}/${fileID}`;
      client.emit(FILES[name], { method: 'INVITE', callID, data: { device: 'web', url, fileID } });
    },
  };
}

export const documentOf = ({ page }: Person) => page.frameLocator('#pdf-iframe');

export const showsPage = (somebody: Person, number: number) =>
  documentOf(somebody).locator(`input[value="${number}"]`).waitFor();

export async function turnTo(somebody: Person, number: number) {
  const field = documentOf(somebody).getByRole('textbox', { name: 'Go to page' });
  await field.fill(String(number));
  await field.press('Enter');
}

export const hasDocument = (somebody: Person) =>
  documentOf(somebody).getByText('Step 1', { exact: true }).waitFor();

export const videoOf = ({ page }: Person) => page.getByRole('dialog').locator('video');

export const hasVideo = ({ page }: Person) =>
  page.waitForFunction(() => document.querySelector<HTMLVideoElement>('dialog video')?.readyState === 4);

export const videoIs = ({ page }: Person, state: 'playing' | 'paused') =>
  page.waitForFunction(
    (paused) => document.querySelector<HTMLVideoElement>('dialog video')?.paused === paused,
    state === 'paused',
  );

export const closeViewer = ({ page }: Person) =>
  page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();

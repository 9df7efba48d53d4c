import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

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
    shareFrom(host: string) {
      const data = { device: 'web', url: `http://${host}/manual.pdf`, fileID: '1' } as const;
      client.emit('pdfviewer:syncMessage', { method: 'INVITE', callID, data });
    },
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

/** Another host with the manual and a picture, which notes who asks for what. */
export async function startOtherServer() {
  const heard: string[] = [];
  const server = createServer(async ({ url = '', headers }, response) => {
    heard.push(`${url}${headers.cookie && url.endsWith('.pdf') ? ' with cookies' : ''}`);
    response.setHeader('Access-Control-Allow-Origin', '*');
    response.end(await readFile(url === '/manual.pdf' ? 'e2e/files/manual.pdf' : 'docs/call.webp'));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { host, heard, close: () => server.close() };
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

/** Closes what the members of a call see together, for all of them. */
export async function closeViewer({ page }: Person) {
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
}

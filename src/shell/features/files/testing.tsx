import { act, fireEvent, screen } from '@testing-library/react';

import type { FileRecord } from '../../../protocol/files.ts';
import { settle } from '../../core/fakes.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell, type Situation } from '../../testing.tsx';
import en from '../../texts/en.json';
import files from './plugin.ts';

export const RULES = {
  images: { mimeTypes: ['image/png'], maxSize: 1 },
  videos: { mimeTypes: ['video/mp4'], maxSize: 200 },
  audios: { mimeTypes: ['audio/ogg'] },
  documents: { mimeTypes: ['application/pdf'] },
  models: { mimeTypes: ['model/gltf-binary', 'application/STEP'] },
  maxFileSize: 2,
};

export const stored = (
  filename: string,
  contentType: string,
  metadata: FileRecord['metadata'] = {},
): FileRecord => ({
  _id: filename,
  filename,
  contentType,
  metadata: { owner: 'me', ...metadata },
});

export const chosen = (name: string, type: string, megabytes = 0.001) =>
  new File([new Uint8Array(Math.round(megabytes * 1024 * 1024))], name, { type });

export const doing = (step: () => unknown) =>
  act(async () => {
    step();
    await settle();
  });

export async function press(name: string | RegExp, role = 'button') {
  const control = await screen.findByRole(role, { name }, { timeout: 10_000 });
  await doing(() => fireEvent.click(control));
}

/** The user "me", with English texts and the shell's dialogs on the screen. */
export async function testFiles({ answers, ...situation }: Situation = {}) {
  const test = await testShell({
    plugins: [files],
    user: { _id: 'me', email: 'me@example.com', role: 'expert' },
    tables: { en },
    answers: { 'GET /api/files/config': RULES, ...answers },
    ...situation,
  });
  test.show(<DialogHost />);
  return {
    ...test,
    /** The requests that change something. */
    writes: () => test.requests.filter(({ call }) => !call.startsWith('GET')),
    lastSaid: () => test.said.mock.lastCall?.[0],
  };
}

/*
 * Saves two recordings under one name and reads both files back from a temporary home folder.
 */
import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import * as path from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { saveInFolder } from './recordingsFolder.ts';

test('a second recording of the same name gets a file of its own', async () => {
  const home = fs.mkdtempSync(path.join(tmpdir(), 'home-'));
  onTestFinished(() => fs.rmSync(home, { recursive: true }));
  const modules = { fs, path, os: { homedir: () => home } };
  // The file system is real; only the home folder is replaced, which keeps the test out of the
  // user's own.
  vi.stubGlobal('nodeRequire', (name: keyof typeof modules) => modules[name]);

  for (const content of ['first', 'second']) await saveInFolder('call.webm', new Blob([content]), () => {});
  const read = (name: string) => fs.readFileSync(path.join(home, 'recorded_sessions', name), 'utf8');
  // The taken name makes the second save go on to number 2.
  expect([read('call.webm'), read('call-2.webm')]).toEqual(['first', 'second']);
});

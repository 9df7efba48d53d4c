import { expect, test } from 'vitest';

import type { FileConfig } from '../../protocol/files.ts';
import {
  getMaxFileSize,
  getSupportedMimeTypes,
  limitOf,
  isValidFileSize,
  maxFileSizeByType,
} from './uploadRules.ts';

const MB = 1024 * 1024;
const rules: FileConfig = {
  images: { mimeTypes: ['image/png', 'image/jpeg'], maxSize: 2 },
  videos: { mimeTypes: ['video/mp4'], maxSize: 90 },
  models: { mimeTypes: ['application/STEP'], maxSize: 3 },
  maxFileSize: 5,
};

test.each([
  ['a picture at its limit', { type: 'image/png', size: 2 * MB }, true],
  ['a picture one byte above', { type: 'image/png', size: 2 * MB + 1 }, false],
  ['an empty picture', { type: 'image/png', size: 0 }, false],
  ['a type of no category', { type: 'text/plain', size: 5 * MB }, true],
  ['a type whose own limit is above that of all', { type: 'video/mp4', size: 6 * MB }, false],
  ['a model known by its name only', { name: 'Pump.v2.STEP', size: 3 * MB }, true],
  [
    'a large model as a phone names it',
    { name: 'a.stp', type: 'application/octet-stream', size: 4 * MB },
    false,
  ],
  ['a model above its limit', { name: 'Pump.STEP', size: 4 * MB }, false],
  ['an unknown ending without a type', { name: 'all.zip', size: 1 }, false],
])('%s', (_, file, isValid) => {
  expect(isValidFileSize(rules, { name: '', type: '', ...file })).toBe(isValid);
});

test('limits go by category, by type, and else by that of all files', () => {
  const closed = { ...rules, archives: { mimeTypes: ['application/zip'], maxSize: 0 } };
  const types = ['images', 'image/jpeg', 'text/plain', 'application/zip'];
  expect(types.map((type) => maxFileSizeByType(closed, type))).toEqual([2, 2, 5, 5]);
  expect(getSupportedMimeTypes(rules, ['video/mp4', 'video/avi', 'image/png'])).toEqual([
    'video/mp4',
    'image/png',
  ]);
});

test('without rules nothing can be uploaded', () => {
  expect(getSupportedMimeTypes(null, ['image/png'])).toEqual([]);
  expect(maxFileSizeByType(null, 'images')).toBe(0);
  expect(isValidFileSize(null, { name: '', type: 'image/png', size: 1 })).toBe(false);
});

test('limits may come as texts, and the smaller of two is the one that counts', () => {
  const given = { maxFileSize: '100', models: { mimeTypes: ['model/gltf-binary'], maxSize: '200' } };
  const model = { name: 'pump.GLB', type: '' };
  expect([getMaxFileSize(given, ['models']), getMaxFileSize(given, []), getMaxFileSize(given)]).toEqual([
    200, 0, 100,
  ]);
  expect(limitOf(given, model)).toBe(100);
  expect([20, 150].map((size) => isValidFileSize(given, { ...model, size: size * 1024 * 1024 }))).toEqual([
    true,
    false,
  ]);
});

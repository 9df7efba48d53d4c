// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import type { FileRecord } from '../../../protocol/files.ts';
import { classify, filterFiles, FILTERS } from './manager/rules.ts';
import { offersFor, type OfferPlace, type Situation } from './offers.ts';
import { getThumbnailUrl } from './rules.ts';
import { RULES, stored } from './testing.tsx';
import { dispositionOf, dropTargetOf, refusalOf } from './upload/rules.ts';

const AT_HOME: Situation = {
  userID: 'me',
  inCall: false,
  isRestricted: false,
  isSplitViewOpen: false,
  isCadViewerOpen: false,
  isMobileApp: false,
  isDownloadSupported: true,
  isDownloading: false,
};

const photo = stored('a.png', 'image/png');
const pdf = stored('a.pdf', 'application/pdf');
const theirs = stored('b.mp4', 'video/mp4', { owner: 'other', callID: 'c1' });
const BUSY_APP = { isMobileApp: true, isDownloading: true };

// A disabled offer stands in brackets.
test.each<[FileRecord, OfferPlace, Partial<Situation>, string]>([
  [photo, 'list', {}, 'shareWithContacts editInWhiteBoard download deleteFile'],
  [
    photo,
    'list',
    { inCall: true, isCadViewerOpen: true },
    'shareInSession shareWithContacts download deleteFile',
  ],
  [
    photo,
    'preview',
    { inCall: true },
    'shareInSession shareWithContacts (editInWhiteBoard) download deleteFile',
  ],
  [photo, 'preview', { inCall: true, isCadViewerOpen: true }, 'shareWithContacts download deleteFile'],
  [photo, 'list', BUSY_APP, 'shareWithContacts (shareWithApplication) editInWhiteBoard download deleteFile'],
  [pdf, 'list', BUSY_APP, 'shareWithContacts (shareWithApplication) (download) deleteFile'],
  [
    pdf,
    'list',
    { inCall: true, isSplitViewOpen: true },
    '(shareInSession) shareWithContacts download deleteFile',
  ],
  [stored('a.zip', 'application/zip'), 'list', { inCall: true }, 'shareWithContacts download deleteFile'],
  [pdf, 'list', { inCall: true, isRestricted: true }, 'shareWithContacts download deleteFile'],
  [theirs, 'preview', { isMobileApp: true }, 'download removeFromShares'],
  [theirs, 'call', { inCall: true }, 'shareInSession download deleteCallReference'],
  [{ ...theirs, metadata: undefined }, 'call', { isDownloadSupported: false }, ''],
])('offers %#: $filename in %s with %j', (file, place, situation, expected) => {
  const offered = Object.entries(offersFor(file, place, { ...AT_HOME, ...situation })).flatMap(
    ([name, offer]) => (offer ? [offer === 'disabled' ? `(${name})` : name] : []),
  );
  expect(offered.join(' ')).toBe(expected);
});

test("a call's files are listed under calls only, whoever owns them", () => {
  const files = [
    stored('own', '', { sharedWith: [] }),
    stored('given', '', { sharedWith: ['other'] }),
    stored('got', '', { owner: 'other' }),
    stored('taken', '', { callID: 'c1', sharedWith: ['other'] }),
    stored('seen', '', { callID: 'c1', owner: 'other' }),
  ];
  const kept = FILTERS.map(({ name }) => [
    name,
    filterFiles(files, name, 'me')
      .map(({ _id }) => _id)
      .join(),
  ]);
  expect(Object.fromEntries(kept)).toEqual({
    all: 'own,given,got,taken,seen',
    call: 'taken,seen',
    own: 'own,given',
    sharedForMe: 'got',
    sharedByMe: 'given',
  });
});

test('a document is known by the end of its name', () => {
  const types = ['A.DOCX', 'a.m4v', 'a.jpeg', 'pdf.txt', undefined].map(
    (filename) => classify({ filename }).type,
  );
  expect(types).toEqual(['doc', 'm4v', 'unknown', 'unknown', 'unknown']);
});

test.each([
  [stored('a.mp4', 'video/mp4', { thumbnail: 'small' }), 'S/api/files/get/small'],
  [stored('a.mp4', 'video/mp4', { thumbnail: 'data:image/png;base64,AA' }), 'data:image/png;base64,AA'],
  [stored('a.mp4', 'video/mp4', { thumbnail: 'http://a/base64' }), 'S/api/files/get/http%3A%2F%2Fa%2Fbase64'],
  [stored('thumb_a', 'image/webp'), 'S/api/files/get/thumb_a'],
  [photo, undefined],
])('the thumbnail of %j', (file, address) => {
  expect(getThumbnailUrl(file, 'S')).toBe(address);
});

test.each([
  ['pump.glb', '', 1, RULES, undefined],
  ['pump.exe', '', 1, RULES, 'INVALID_FILE_TYPE'],
  ['a.pdf', 'application/pdf', 1, RULES, 'INVALID_FILE_TYPE'],
  ['a.png', 'image/png', 1.5, RULES, 'FILE_SIZE_EXCEEDED'],
  ['pump.glb', '', 1.5, RULES, 'TOO_LARGE_FOR_AREA'],
])('an area for images takes %s (%s, %d MB) or says why not', (name, type, megabytes, rules, refusal) => {
  expect(refusalOf({ name, type, size: megabytes * 1024 * 1024 }, rules, ['Images'])).toBe(refusal);
});

test('a dropped file goes by its type, and its name fits into a header', () => {
  const targets = ['IMAGE/PNG', 'video/mp', 'model/gltf-binary', 'text/html', ''].map(
    (type) => dropTargetOf(RULES, { type })?.category,
  );
  expect(targets).toEqual(['images', 'videos', 'models', undefined, undefined]);
  expect(dispositionOf({ name: 'ポ "2"\n.png' })).toBe(
    'form-data; name="fieldName"; filename="%E3%83%9D %222%22%0A.png"',
  );
});

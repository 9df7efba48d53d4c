// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { PRIVACY_TAGS, type ContentTemplate } from '../../../protocol/contentManagement.ts';
import { splitPage } from './editor/editablePage.ts';
import {
  currentTemplateHasUnsavedChanges,
  entryOf,
  privacyTogglesAreNotValid,
  removeTemplateTag,
  supportedLanguages,
  withEntry,
} from './templateRules.ts';

const template: ContentTemplate = {
  _id: '1',
  title: 'privacy',
  mimeType: 'html',
  variables: [],
  tags: ['legal', ...Object.values(PRIVACY_TAGS)],
  data: [
    { language: 'en', title: '', content: null, defaultContent: 'Default' },
    { language: 'de', title: '', content: '<html>alt' },
    { language: 'fr', title: '', content: null, defaultContent: null },
  ],
};

test('a language opens with its default or empty, and nothing is pending then', () => {
  const opened = ['en', 'fr', 'ja'].map((language) => entryOf(template, language));
  expect(opened.map(({ content }) => content)).toEqual(['Default', null, null]);
  expect(opened.some((entry) => currentTemplateHasUnsavedChanges(template, entry))).toBe(false);
  expect(currentTemplateHasUnsavedChanges(template, { ...opened[0]!, title: 'New' })).toBe(true);
  expect(supportedLanguages(template)).toEqual(['en', 'de']);
});

test.each([
  ['de', 'mended', false],
  ['de', '<!doctype html>', true],
  ['en', 'another language still has one', true],
])('a whole page is looked for in what would be stored: %s, %s', (language, content, isRefused) => {
  const toStore = withEntry(template, { ...entryOf(template, language), content });
  expect(privacyTogglesAreNotValid(toStore)).toBe(isRefused);
  const untagged = removeTemplateTag(toStore, PRIVACY_TAGS.included);
  expect([untagged.tags, privacyTogglesAreNotValid(untagged)]).toEqual([['legal'], false]);
});

test.each([
  ['', '<p>a</p>', ''],
  ['<!DOCTYPE html>\n<html><head><title>t</title></head><BODY class="x">', '<p>a</p>', '</BODY></html>\n'],
  ['<html lang="de">', 'a', '</html>'],
])('what stands around a body is kept apart: %s', (before, body, after) => {
  expect(splitPage(before + body + after)).toEqual({ before, body, after });
});

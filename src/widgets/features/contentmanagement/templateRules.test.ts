// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';

import { PRIVACY_TAGS, type ContentTemplate } from '../../../protocol/contentManagement.ts';
import { splitPage } from './editor/editablePage.ts';
import {
  beginEdit,
  currentTemplateHasUnsavedChanges,
  entryOf,
  hasUnsavedChanges,
  joinEdit,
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
  const untagged = { ...toStore, tags: removeTemplateTag(toStore.tags, PRIVACY_TAGS.included) };
  expect([untagged.tags, privacyTogglesAreNotValid(untagged)]).toEqual([['legal'], false]);
});

describe('two who edit a template', () => {
  const legal = { ...template, tags: ['legal'] };
  const english = entryOf(legal, 'en');
  const write = (content: string, language = 'en') =>
    withEntry(legal, { ...entryOf(legal, language), content });

  test("keep each other's languages and tags", () => {
    const now = { ...write('Neu', 'de'), tags: ['legal', 'new'] };
    const edit = { base: legal, tags: [], edited: { ...english, title: 'Terms' } };
    const { toStore, conflicts } = joinEdit(edit, now);
    expect([toStore.tags, conflicts]).toEqual([['new'], []]);
    expect(toStore.data.slice(0, 2)).toMatchObject([
      { title: 'Terms', content: 'Default' },
      { content: 'Neu' },
    ]);
  });

  test.each([
    [false, 'Mine'],
    [true, 'Theirs'],
  ])('choose where both have written: %s', (isTheirs, content) => {
    const edit = { base: legal, tags: legal.tags, edited: { ...english, content: 'Mine' } };
    const { conflicts } = joinEdit(edit, write('Theirs'));
    expect(conflicts).toEqual([{ path: ['content'], mine: 'Mine', theirs: 'Theirs' }]);
    const { toStore } = joinEdit(edit, write('Theirs'), isTheirs ? conflicts : []);
    expect(toStore.data[0]?.content).toBe(content);
  });

  test('store no language that they have only looked at', () => {
    const edit = { ...beginEdit(legal, 'en'), tags: ['new'] };
    expect(hasUnsavedChanges(edit)).toBe(true);
    expect(joinEdit(edit, legal).toStore).toEqual({ ...legal, tags: ['new'] });
  });
});

test.each([
  ['', '<p>a</p>', ''],
  ['<!DOCTYPE html>\n<html><head><title>t</title></head><BODY class="x">', '<p>a</p>', '</BODY></html>\n'],
  ['<html lang="de">', 'a', '</html>'],
])('what stands around a body is kept apart: %s', (before, body, after) => {
  expect(splitPage(before + body + after)).toEqual({ before, body, after });
});

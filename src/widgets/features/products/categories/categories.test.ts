// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';

import { category, file, startEditing } from '../testing.ts';
import { createCategoryBrowserActions } from './categoryBrowser.ts';
import { categoryBrowserSlice } from './categoryBrowserSlice.ts';
import { createCategoryEditorActions } from './categoryEditor.ts';
import { categoryEditorSlice } from './categoryEditorSlice.ts';
import { attach, collectDescendants, toggleCategory } from './categoryTree.ts';

const [a, b, c, x] = [category('a'), category('b', 'a'), category('c', 'b'), category('x')];
const below = (id: string) => `GET productCategory/${id}/subtree`;
const ids = (list: { _id: string }[]) => list.map(({ _id }) => _id).join('');

function start() {
  const app = startEditing();
  const { service, widgetsStore } = app.widgets;
  return {
    ...app,
    browser: service(createCategoryBrowserActions),
    editor: service(createCategoryEditorActions),
    browsed: () => categoryBrowserSlice.of(widgetsStore.getState()),
    form: () => categoryEditorSlice.of(widgetsStore.getState()),
  };
}

describe('the tree', () => {
  const tree = attach(
    [],
    [
      { parent: 'c', children: [a] },
      { parent: 'b', children: [c] },
      { parent: 'a', children: [b] },
      { parent: null, children: [a, x] },
    ],
  );

  test('takes levels in any order, and a circle once', () => {
    expect(ids(collectDescendants({ children: tree }))).toBe('abcx');
  });

  test.each([
    ['', 'c', 'cba'],
    ['xa', 'c', 'xacb'],
    ['cba', 'c', 'ba'],
    ['cxba', 'a', 'x'],
  ])('with "%s" selected, a tick on %s gives "%s"', (before, id, after) => {
    expect(toggleCategory(tree, [...before], id).join('')).toBe(after);
  });
});

describe('the browsers', () => {
  test('one failed level does not hold back the others, and is told', async () => {
    const { browser, browsed, answer } = start();
    browser.setCategories(['c', 'b', 'a', 'x']);
    await answer('GET productCategory', [a, x]);
    for (const [id, level] of Object.entries({ c: [], x: 500, b: [c], a: [b] }))
      await answer(below(id), level);

    expect(browsed()).toMatchObject({ hasFailed: true, requestingCategories: false });
    browser.selectCategory(a);
    expect(browsed().selectedCategories).toEqual(['x']);
    browser.resetCategories();
    expect(ids(collectDescendants({ children: browsed().hierarchy }).filter((one) => one.selected))).toBe(
      'abcx',
    );
  });

  test('a late level hangs under the category that asked', async () => {
    const { browser, browsed, answer } = start();
    void browser.requestCategoriesFromHierarchy();
    await answer('GET productCategory', [a, x]);
    for (const to of [a, null, x]) browser.changeHierarchy(to);
    await answer(below('a'), [b]);

    expect(browsed().hierarchy.map(({ children }) => ids(children))).toEqual(['b', '']);
    expect(browsed().requestingCategories).toBe(true);
  });

  test('the rows of a parent leave with their level, and a late one is dropped', async () => {
    const { browser, browsed, answer } = start();
    browser.setFilters([]);
    await answer('GET productCategory', [a, x]);
    browser.changeFilters(a);
    expect(browsed().categories).toEqual([]);

    browser.changeFilters(null);
    await answer('GET productCategory', [a, x]);
    await answer(below('a'), [b]);
    expect(ids(browsed().categories)).toBe('ax');
  });
});

describe('the editor', () => {
  const all = [a, b, c, x];

  async function editC() {
    const app = start();
    const close = app.editor.open('c');
    const load = async (stored?: object) => {
      await app.answer('GET productCategory/c', { ...c, avatar: file('old'), ...stored });
      await app.answer('GET productCategory', all);
    };
    await load();
    await app.editor.removeAvatar();
    app.editor.addAvatar(file('new'));
    return {
      ...app,
      close,
      load,
      /** What "Update" does, while the server holds `stored`. */
      async compare(stored?: object) {
        const compared = app.editor.draft.compare();
        await load(stored);
        expect(await compared).toBeUndefined();
        return app.editor.draft.conflicts();
      },
    };
  }

  test('a category opened by its address keeps its parent, and loses its old icon only with the update', async () => {
    const { editor, browsed, answer, asked, deletedFiles, compare } = await editC();
    expect(ids(browsed().filters)).toBe('ab');
    editor.changeName('Pumps');

    await compare();
    const refused = editor.draft.save();
    await answer('PUT productCategory/c', 500);
    expect([await refused, deletedFiles()]).toEqual([false, []]);

    await compare();
    const stored = editor.draft.save();
    expect(asked.at(-1)?.body).toMatchObject({
      category: { parentCategory: 'b', name: { en: 'Pumps', de: '' }, avatar: { id: 'new' } },
    });
    await answer('PUT productCategory/c', c);
    await answer('GET files/info/old', { metadata: { productId: null } });
    expect([await stored, deletedFiles()]).toEqual([true, ['old']]);
  });

  test('a category that a colleague has moved stays there, unless both have moved it', async () => {
    const { editor, browser, browsed, answer, compare, asked } = await editC();
    expect(await compare({ parentCategory: 'x' })).toEqual([]);
    expect(ids(browsed().filters)).toBe('x');
    browser.changeFilters(null);
    await answer('GET productCategory', [a, x]);
    expect(await compare({ parentCategory: 'a' })).toMatchObject([
      { path: ['parentCategory'], mine: null, theirs: 'a' },
    ]);
    editor.draft.choose([]);
    void editor.draft.save();
    expect(asked.at(-1)?.body).toMatchObject({ category: { parentCategory: null } });
  });

  test('a category whose new parent a colleague deletes is saved below what is left at the next press, and the next one begins there', async () => {
    const { editor, browser, browsed, answer, asked } = start();
    editor.open();
    await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
    editor.changeName('Pumps');
    for (const parent of [a, b]) browser.changeFilters(parent);
    const saved = editor.draft.save();
    await answer('POST productCategory', 400);
    await answer('GET productCategory', [a, x]);
    await answer('GET productCategory', [a, x]);
    expect([await saved, ids(browsed().filters)]).toEqual([false, 'a']);
    const again = editor.draft.save();
    await answer('POST productCategory');
    expect(await again).toBe(true);
    const sent = asked.findLast(({ line }) => line === 'POST productCategory');
    expect(sent?.body).toMatchObject({ category: { parentCategory: 'a' } });
    expect(ids(browsed().filters)).toBe('a');
  });

  test('a category that was deleted with those above it can be created anew', async () => {
    const { editor, answer, asked } = await editC();
    const compared = editor.draft.compare();
    await answer('GET productCategory/c', 404);
    for (let list = 0; list < 2; list++) await answer('GET productCategory', [x]);
    expect(await compared).toBe('deleted');
    void editor.draft.save();
    const isSent = () => asked.find(({ line }) => line === 'POST productCategory');
    const { body } = await vi.waitUntil(isSent, { interval: 1 });
    expect(body).toMatchObject({ category: { parentCategory: null } });
  });

  test('a discard deletes only the new icon', async () => {
    const { editor, deletedFiles } = await editC();
    editor.draft.discard();
    expect(deletedFiles()).toEqual(['new']);
  });

  test('a new category never starts from an edit that was left, which returns with its record', async () => {
    const { editor, close, load, form, answer, deletedFiles } = await editC();
    editor.changeName('Pumps');
    close();
    const isReady = () => vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
    const closeNew = editor.open();
    await load();
    await isReady();
    expect(form().category.name.en).toBe('');
    await answer('GET productCategory', [a, x]);
    closeNew();
    editor.open('c');
    await load();
    expect(form().category).toMatchObject({ name: { en: 'Pumps' }, avatar: { id: 'new' } });
    expect(deletedFiles()).toEqual([]);
  });

  test.each([
    [{}, null],
    [500, file('icon')],
  ])('the icon of a new category leaves the form with its file: %j', async (outcome, avatar) => {
    const { editor, form, answer } = start();
    editor.addAvatar(file('icon'));
    const removed = editor.removeAvatar();
    await answer('DELETE files/icon', outcome);
    expect([await removed, form().category.avatar]).toEqual([!avatar, avatar]);
  });
});

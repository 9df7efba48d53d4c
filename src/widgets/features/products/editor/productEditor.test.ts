// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';

import type { Product } from '../../../../protocol/products.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import { emptyProduct } from '../records.ts';
import { category, file, startEditing } from '../testing.ts';
import { createProductEditorActions } from './productEditor.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import { faultOf } from './productRules.ts';

vi.mock(import('../../../../shared/pause.ts'), async (original) => ({
  ...(await original()),
  pause: async () => {},
}));

const { action } = productEditorSlice;
const NOTE = 'instructions.editor.instructionForm.popup.note.content';

const instruction = { _id: 'oil', title: { en: 'Oil' }, description: {}, date: '2025-01-01', avatar: [] };
const pump: Product = {
  _id: 'pump',
  avatar: file('icon'),
  name: { de: 'Pumpe' },
  description: {},
  detailedDescription: {},
  categories: [category('b', 'a'), category('a')],
  sections: [
    {
      id: 'care',
      name: { en: 'Care' },
      description: { en: '<p><br></p>' },
      files: [file('plan'), file('photo')],
      instructions: [instruction],
      models: ['gearbox'],
      linkButtons: [{ label: 'Shop', url: 'example.com' }],
    },
  ],
};

function start(products = [pump]) {
  const app = startEditing();
  const { dispatch, getState } = app.widgets.widgetsStore;
  const level = { config: { showAllProducts: true }, products, categories: [], models: [], isRoot: true };
  dispatch(catalogSlice.action('CATALOG/RESPONSE_CATEGORIES_AND_PRODUCTS', level));
  const editor = app.widgets.service(createProductEditorActions);
  return {
    ...app,
    dispatch,
    editor,
    form: () => productEditorSlice.of(getState()),
    selection: () => categoryBrowserSlice.of(getState()).selectedCategories,
    /** What "Update" does, while the server holds `stored`. Answers with the fields to choose in. */
    async compare(stored = pump) {
      const compared = editor.draft.compare();
      await app.answer('GET product/pump', stored);
      expect(await compared).toBeUndefined();
      return editor.draft.conflicts();
    },
    written: () => app.asked.at(-1)?.body,
  };
}

/** A colleague has changed the product since the catalogue was loaded. */
const newer = { ...pump, description: { en: 'For water' } };

async function edit(stored = pump) {
  const app = start();
  const close = app.editor.open('pump');
  await app.answer('GET product/pump', stored);
  return { ...app, close };
}

async function changeFiles() {
  const app = await edit();
  app.editor.removeSectionFile('care', 'plan');
  await app.editor.removeAvatar();
  app.editor.addSectionFile('care', file('new'));
  return app;
}

test('an edit begins with what the server holds, and removed uploads go once the update is stored', async () => {
  const { editor, answer, deletedFiles, compare, written, kept } = await changeFiles();
  await compare();
  const refused = editor.draft.save();
  await answer('PUT product/pump', 500);
  expect([await refused, deletedFiles()]).toEqual([false, []]);

  await compare(newer);
  const stored = editor.draft.save();
  expect(written()).toMatchObject({
    product: {
      name: { de: 'Pumpe', vi: '' },
      description: { en: 'For water' },
      categories: ['b', 'a'],
      sections: [{ description: { en: '' }, instructions: ['oil'], files: [{ id: 'photo' }, { id: 'new' }] }],
    },
  });
  expect([...kept.keys()]).toEqual(['product pump']);
  await answer('PUT product/pump', pump);
  expect([await stored, [...kept]]).toEqual([true, []]);
  await answer('GET files/info/icon', { metadata: { productId: null } });
  await answer('GET files/info/plan', { metadata: { owner: 'me' } });
  expect(deletedFiles()).toEqual(['icon']);
});

test('a product that a colleague has deleted meanwhile is stored only as a new one, and without its former files', async () => {
  const { editor, answer, dispatch, asked, kept } = await edit();
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Kreiselpumpe'));
  const compared = editor.draft.compare();
  await answer('GET product/pump', 404);
  expect(await compared).toBe('deleted');
  const saved = editor.draft.save();
  await answer('POST product', pump);
  expect([await saved, [...kept]]).toEqual([true, []]);
  const { body } = asked.find(({ line }) => line === 'POST product')!;
  expect(body).toMatchObject({ product: { sections: [{ name: { en: 'Care' }, files: [] }] } });
  expect(JSON.stringify(body)).not.toContain('"icon"');
});

test('where two have written the same text, one chooses, and keeps all else of both', async () => {
  const { editor, answer, dispatch, compare, written, deletedFiles } = await edit();
  dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', 'de'));
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Kreiselpumpe'));
  dispatch(action('PRODUCT_EDITOR/ADD_AVATAR', { avatar: file('mine') }));
  editor.addSection(1);
  const theirs = { ...newer, avatar: file('theirs'), name: { de: 'Wasserpumpe', en: 'Pump' } };
  const conflicts = await compare(theirs);
  expect(conflicts).toMatchObject([
    { path: ['avatar'], mine: { id: 'mine' }, theirs: { id: 'theirs' } },
    { path: ['name', 'de'], mine: 'Kreiselpumpe', theirs: 'Wasserpumpe' },
  ]);

  editor.draft.choose(conflicts.slice(0, 1));
  void editor.draft.save();
  expect(written()).toMatchObject({
    product: {
      avatar: { id: 'theirs' },
      name: { de: 'Kreiselpumpe', en: 'Pump' },
      description: { en: 'For water' },
      sections: [{ id: 'care' }, {}],
    },
  });
  await answer('PUT product/pump');
  expect(deletedFiles()).toEqual(['mine']);
});

describe('a linked instruction that gets another title', () => {
  const [care] = pump.sections;
  const renamed: Product = {
    ...pump,
    sections: [{ ...care!, instructions: [{ ...instruction, title: { en: 'Oil change' } }] }],
  };

  test.each([
    [
      'stays out once it was taken out',
      action('PRODUCT_EDITOR/REMOVE_SECTION_INSTRUCTION', { id: 'care', instruction }),
      { product: { sections: [{ id: 'care', instructions: [] }] } },
    ],
    [
      'keeps no section that was deleted',
      action('PRODUCT_EDITOR/REMOVE_SECTION', 'care'),
      { product: { sections: [] } },
    ],
  ])('%s', async (_, removal, body) => {
    const { editor, answer, dispatch, compare, written, close } = await edit();
    dispatch(removal);
    close();
    editor.open('pump');
    await answer('GET product/pump', renamed);
    expect(editor.draft.visit.get()).toMatchObject({ isRestored: true, isOvertaken: false });
    expect(await compare(renamed)).toEqual([]);
    void editor.draft.save();
    expect(written()).toMatchObject(body);
  });

  test('shows it, and changes nothing', async () => {
    const { editor, answer, form, close, kept, dispatch } = await edit();
    dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Valve'));
    close();
    editor.open('pump');
    await answer('GET product/pump', renamed);
    expect(editor.draft.visit.get().isOvertaken).toBe(false);
    expect(form().product.sections[0]?.instructions[0]?.title.en).toBe('Oil change');
    dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', ''));
    expect([editor.draft.isBegun(), kept.size]).toEqual([false, 0]);
  });

  test('comes back with a draft that has just linked it', async () => {
    const { editor, answer, form, close, dispatch } = await edit({
      ...pump,
      sections: [{ ...care!, instructions: [] }],
    });
    dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_INSTRUCTIONS', { id: 'care', instruction }));
    dispatch(action('PRODUCT_EDITOR/APPLY_SECTION_INSTRUCTIONS', { id: 'care' }));
    close();
    editor.open('pump');
    await answer('GET product/pump', { ...pump, sections: [{ ...care!, instructions: [] }] });
    expect(form().product.sections[0]?.instructions).toMatchObject([{ _id: 'oil', title: { en: 'Oil' } }]);
  });
});

test('files that a colleague has taken out are not deleted here', async () => {
  const { dispatch, compare, deletedFiles, form } = await edit();
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Valve'));
  await compare({ ...pump, avatar: null, sections: [{ ...pump.sections[0]!, files: [] }] });
  expect([form().product.avatar, deletedFiles()]).toEqual([null, []]);
});

test('who saves in the same moment as a colleague chooses, too', async () => {
  const { editor, answer, dispatch, compare, written } = await edit();
  dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', 'de'));
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Kreiselpumpe'));
  expect(await compare()).toEqual([]);
  const saved = editor.draft.save();
  await answer('PUT product/pump', 412);
  await answer('GET product/pump', { ...newer, name: { de: 'Wasserpumpe' } });
  expect([await saved, editor.draft.conflicts().length]).toEqual([false, 1]);

  editor.draft.choose([]);
  const chosen = editor.draft.save();
  expect(written()).toMatchObject({
    product: { name: { de: 'Kreiselpumpe' }, description: { en: 'For water' } },
  });
  await answer('PUT product/pump');
  expect(await chosen).toBe(true);
});

test('a save that is refused as its form is left sends nothing of the next form', async () => {
  const { editor, answer, asked, close, compare } = await changeFiles();
  await compare();
  const saved = editor.draft.save();
  await answer('PUT product/pump', 412);
  close();
  editor.open();
  await answer('GET product/pump', newer);
  expect(await saved).toBe(false);
  expect(asked.filter(({ line }) => /^(PUT|POST)/.test(line))).toHaveLength(1);
});

test('what was only taken away is not taken for saved when the save got lost', async () => {
  const { editor, answer, asked, dispatch, selection } = await edit();
  dispatch(categoryBrowserSlice.action('CATEGORY_BROWSER/SELECT_CATEGORY', category('a')));
  expect(selection()).toEqual(['b']);
  const saved = editor.draft.save();
  await answer('PUT product/pump', 'lost');
  for (let look = 0; look < 5; look++) await answer('GET product/pump', pump);
  await answer('PUT product/pump');
  expect([await saved, asked.filter(({ line }) => line.startsWith('PUT')).length]).toEqual([true, 2]);
});

test('nothing is sent while nobody knows what it would overwrite', async () => {
  const { editor, asked, answer } = await changeFiles();
  const compared = editor.draft.compare();
  await answer('GET product/pump', 'lost');
  const saved = editor.draft.save();
  await answer('GET product/pump', 'lost');
  expect([await compared, await saved]).toEqual([`${NOTE}.unanswered`, `${NOTE}.unanswered`]);
  expect(asked.filter(({ line }) => line.startsWith('PUT'))).toEqual([]);
});

test('an edit that was left returns with its product, and takes over what others have changed', async () => {
  const { editor, answer, dispatch, form, selection, close, kept } = await edit();
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Valve'));
  close();
  expect([form().product, selection(), kept.size]).toEqual([emptyProduct(), [], 1]);

  editor.open('pump');
  await answer('GET product/pump', newer);
  expect(editor.draft.visit.get()).toMatchObject({ isRestored: true, isOvertaken: true });
  expect(form().product).toMatchObject({ name: { en: 'Valve' }, description: { en: 'For water' } });
  editor.draft.startOver();
  expect([form().product.name.en, kept.size]).toEqual(['', 0]);
});

test('a form is empty again when its text is erased', async () => {
  const { editor, dispatch } = start();
  editor.open();
  await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
  const isBegunWith = (name: string) => {
    dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', name));
    return editor.draft.isBegun();
  };
  expect([editor.draft.isBegun(), isBegunWith('Pumpe'), isBegunWith('')]).toEqual([false, true, false]);
});

test('a new product returns with its categories, also before a copy that was begun after it', async () => {
  const { editor, dispatch, form, selection, kept } = start();
  const visit = async () => {
    const close = editor.open();
    await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
    return close;
  };
  const close = await visit();
  expect(kept.size).toBe(0);
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Fan'));
  dispatch(categoryBrowserSlice.action('CATEGORY_BROWSER/SELECT_CATEGORY', category('a')));
  close();

  await editor.copyProduct({ id: 'pump', copyProductBase: true });
  await visit();
  expect([form().product.name.en, selection(), editor.draft.visit.get().isRestored]).toEqual([
    'Fan',
    ['a'],
    true,
  ]);
  editor.draft.startOver();
  expect(form().product.name.de).toBe('Pumpe');
});

describe('a new product whose answer was lost', () => {
  async function lose() {
    const app = start();
    app.editor.open();
    await vi.waitUntil(() => app.editor.draft.visit.get().phase === 'open', { interval: 1 });
    app.dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Fan'));
    app.dispatch(action('PRODUCT_EDITOR/ADD_AVATAR', { avatar: file('fan') }));
    const saved = app.editor.draft.save();
    await app.answer('POST product', 'lost');
    const fan = { ...pump, _id: 'fan', name: { en: 'Fan' }, avatar: file('fan'), sections: [] };
    const loseLooks = async (line = 'GET product') => {
      for (let look = 0; look < 4; look++) await app.answer(line, 'lost');
    };
    return { ...app, saved, fan, loseLooks };
  }

  test('is found on the server', async () => {
    const { saved, fan, answer, kept } = await lose();
    await answer('GET product', [pump, fan]);
    expect([await saved, kept.size]).toEqual([true, 0]);
  });

  test('is not made twice, and keeps its files when its form is discarded', async () => {
    const { editor, saved, fan, answer, dispatch, deletedFiles, asked, loseLooks } = await lose();
    await loseLooks();
    expect(await saved).toBe(`${NOTE}.unanswered`);

    dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Roof fan'));
    const again = editor.draft.save();
    await answer('GET product', [fan]);
    await answer('PUT product/fan', 'lost');
    await loseLooks('GET product/fan');
    expect([await again, asked.filter(({ line }) => line === 'POST product').length]).toEqual([
      `${NOTE}.unanswered`,
      1,
    ]);

    editor.draft.discard();
    for (const line of ['GET product', 'GET product']) await answer(line, [fan]);
    await answer('GET product/fan', fan);
    expect(deletedFiles()).toEqual([]);
  });
});

test('uploads that nothing will name are deleted, and no file of the stored product', async () => {
  const { editor, deletedFiles } = await changeFiles();
  editor.addSectionFile('care', file('mistake'));
  editor.removeSectionFile('care', 'mistake');
  editor.addSectionFile('a removed section', file('late'));
  editor.draft.discard();
  expect(deletedFiles()).toEqual(['mistake', 'late', 'new']);
});

test('neither an edit that was left nor its late answer reaches the form of a new product', async () => {
  const { editor, form, answer, selection, asked } = start([]);
  const close = editor.open('pump');
  await vi.waitUntil(() => asked.length > 0, { interval: 1 });
  close();
  editor.open();
  await answer('GET product/pump', pump);
  expect([form().product, selection()]).toEqual([emptyProduct(), []]);
});

test('the late answer of an update leaves the next form as it is', async () => {
  const { editor, form, answer, dispatch, close, compare } = await changeFiles();
  await compare();
  void editor.draft.save();
  close();
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Valve'));
  await answer('PUT product/pump', pump);
  expect(form().product.name.en).toBe('Valve');
});

test('a copy takes texts and categories, and shares nothing that could be deleted', async () => {
  const { editor, form, selection, deletedFiles } = start();
  await editor.copyProduct({ id: 'pump', copyProductBase: true, copySections: true, copyCategory: true });
  editor.open();
  await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
  const { name, sections } = form().product;
  expect([name.de, selection()]).toEqual(['Pumpe', ['b', 'a']]);
  expect(sections).toMatchObject([{ name: { en: 'Care' }, instructions: [], models: [], linkButtons: [] }]);
  expect(sections[0]?.id).not.toBe('care');

  editor.draft.discard();
  expect(deletedFiles()).toEqual([]);
  await expect(editor.copyProduct({ id: 'gone' })).rejects.toThrow('No or malformed payload');
});

test('a copy that got lost on its way is not taken for its source, which stays as it is', async () => {
  const plain = { ...pump, avatar: null, sections: [] };
  const { editor, answer, dispatch, asked } = start([plain]);
  await editor.copyProduct({ id: 'pump', copyProductBase: true });
  editor.open();
  await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
  const saved = editor.draft.save();
  await answer('POST product', 'lost');
  for (let look = 0; look < 4; look++) await answer('GET product', [plain]);
  expect(await saved).toBe(false);

  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Fan'));
  void editor.draft.save();
  await answer('GET product', [plain]);
  await answer('POST product');
  expect(asked.filter(({ line }) => line.startsWith('PUT'))).toEqual([]);
});

test('the form is empty after a copy, also where only the answer to its save was lost', async () => {
  const { editor, answer, form } = start();
  await editor.copyProduct({ id: 'pump', copyProductBase: true });
  editor.open();
  await vi.waitUntil(() => editor.draft.visit.get().phase === 'open', { interval: 1 });
  const saved = editor.draft.save();
  await answer('POST product', 'lost');
  await answer('GET product', [pump, { ...pump, _id: 'copy', avatar: null, sections: [] }]);
  expect([await saved, form().product]).toEqual([true, emptyProduct()]);
});

test("a dialog's ticks count only once they are applied", async () => {
  const { form, dispatch } = await edit();
  const tick = (_id: string) =>
    dispatch(action('PRODUCT_EDITOR/CHANGE_SECTION_MODELS', { id: 'care', model: { _id } }));
  tick('gearbox');
  dispatch(action('PRODUCT_EDITOR/DISCARD_SECTION_MODELS', { id: 'care' }));
  tick('valve');
  expect(form().product.sections[0]?.models).toEqual(['gearbox']);
  dispatch(action('PRODUCT_EDITOR/APPLY_SECTION_MODELS', { id: 'care' }));
  expect(form().product.sections[0]?.models).toEqual(['gearbox', 'valve']);
});

test('a list that fails ends its wait, and only finished models are offered', async () => {
  const { editor, form, answer } = start();
  void editor.requestModels();
  await answer('GET cadModels/productModels/', 500);
  expect(form()).toMatchObject({ requestingModels: false, haveModelsFailed: true });

  void editor.requestModels();
  await answer('GET cadModels/productModels/', [{ _id: 'raw' }, { _id: 'done', metadata: { status: {} } }]);
  expect(form()).toMatchObject({ haveModelsFailed: false, models: [{ _id: 'done' }] });
});

test('a product and each of its sections need a title, in any language', () => {
  const { editor, form, dispatch } = start();
  editor.addSection(0);
  expect(faultOf(form().product)).toMatch(/noTitle$/);
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', ' '));
  expect(faultOf(form().product)).toMatch(/noSectionTitle$/);
  dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', 'ja'));
  dispatch(
    action('PRODUCT_EDITOR/CHANGE_SECTION_NAME', { id: form().product.sections[0]!.id, name: 'ポンプ' }),
  );
  expect(faultOf(form().product)).toBeUndefined();
});

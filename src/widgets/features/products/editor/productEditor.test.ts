// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import type { Product } from '../../../../protocol/products.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import { productEmpty } from '../productHelpers.ts';
import { category, file, startEditing } from '../testing.ts';
import { createProductEditorActions } from './productEditor.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import { faultOf } from './productRules.ts';

const { action } = productEditorSlice;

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
  return {
    ...app,
    dispatch,
    editor: app.widgets.service(createProductEditorActions),
    form: () => productEditorSlice.of(getState()),
    selection: () => categoryBrowserSlice.of(getState()).selectedCategories,
  };
}

function changeFiles() {
  const app = start();
  const close = app.editor.open('pump');
  app.editor.removeSectionFile('care', 'plan');
  void app.editor.removeAvatar();
  app.editor.addSectionFile('care', file('new'));
  return { ...app, close };
}

test('removed files go only once the update is stored, and the next edit starts from that', async () => {
  const { editor, asked, answer, deletedFiles, form, close } = changeFiles();
  expect(asked).toEqual([]);
  const refused = editor.requestAddUpdateProduct();
  await answer('PUT product/pump', 500);
  expect([await refused, deletedFiles()]).toEqual([false, []]);

  const stored = editor.requestAddUpdateProduct();
  expect(asked.at(-1)?.body).toMatchObject({
    product: {
      name: { de: 'Pumpe', vi: '' },
      categories: ['b', 'a'],
      sections: [{ description: { en: '' }, instructions: ['oil'], files: [{ id: 'photo' }, { id: 'new' }] }],
    },
  });
  await answer('PUT product/pump', pump);
  expect([await stored, deletedFiles()]).toEqual([true, ['icon', 'plan']]);

  close?.();
  editor.open('pump');
  expect([form().originalProduct, asked.at(-1)?.line]).toEqual([undefined, 'GET product/pump']);
});

test('uploads that nothing will name are deleted, and no file of the stored product', () => {
  const { editor, deletedFiles } = changeFiles();
  editor.addSectionFile('care', file('mistake'));
  editor.removeSectionFile('care', 'mistake');
  editor.addSectionFile('a removed section', file('late'));
  editor.clearState();
  expect(deletedFiles()).toEqual(['mistake', 'late', 'new']);
});

test('neither an edit that was left nor its late answer reaches the form of a new product', async () => {
  const { editor, form, answer, selection } = start([]);
  editor.open('pump')?.();
  editor.open();
  await answer('GET product/pump', pump);
  expect([productEmpty(form().product), selection()]).toEqual([true, []]);
});

test('the late answer of an update leaves the next form as it is', async () => {
  const { editor, form, answer, dispatch, close } = changeFiles();
  void editor.requestAddUpdateProduct();
  close?.();
  dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', 'Valve'));
  await answer('PUT product/pump', pump);
  expect(form().product.name.en).toBe('Valve');
});

test('a copy takes texts and categories, and shares nothing that could be deleted', async () => {
  const { editor, form, selection, deletedFiles } = start();
  await editor.copyProduct({ id: 'pump', copyProductBase: true, copySections: true, copyCategory: true });
  editor.open();
  const { name, sections } = form().product;
  expect([name.de, selection()]).toEqual(['Pumpe', ['b', 'a']]);
  expect(sections).toMatchObject([{ name: { en: 'Care' }, instructions: [], models: [], linkButtons: [] }]);
  expect(sections[0]?.id).not.toBe('care');

  editor.clearState();
  expect(deletedFiles()).toEqual([]);
  await expect(editor.copyProduct({ id: 'gone' })).rejects.toThrow('No or malformed payload');
});

test("a dialog's ticks count only once they are applied", () => {
  const { editor, form, dispatch } = start();
  editor.open('pump');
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

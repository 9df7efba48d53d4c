// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import type { Category, Product } from '../../../../protocol/products.ts';
import { emptyProduct } from '../records.ts';
import { category, startEditing } from '../testing.ts';
import { createCatalog } from './catalog.ts';
import { filterProducts, treeOf } from './catalogRules.ts';
import { catalogSlice, type Catalog } from './catalogSlice.ts';

const product = (_id: string): Product => ({ ...emptyProduct(), _id, name: { en: _id }, categories: [] });
const idsOf = (records: { _id: string }[]) => records.map(({ _id }) => _id);
const [a, b] = [category('a'), category('b')];

function start() {
  const { widgets, answer } = startEditing();
  return {
    catalog: widgets.service(createCatalog),
    held: () => catalogSlice.of(widgets.widgetsStore.getState()),
    /** Gives the oldest load all its answers, or only the one that its path has alone. */
    async answerLevel(path: string, categories: Category[] | number, products: Product[] = []) {
      await answer('GET product/get/config', { showAllProducts: true });
      await answer('GET product', products);
      await answer('GET cadModels/productModels/', []);
      if (path) await answer(path, categories);
    },
    answer,
  };
}

test('an answer that was overtaken leaves the newer level alone', async () => {
  const { catalog, held, answerLevel, answer } = start();
  catalog.changeFilters([a]);
  catalog.changeFilters([b]);
  await answerLevel('', [], [product('of a')]);
  await answerLevel('GET productCategory/b/subtree', [category('b1', 'b')], [product('of b')]);
  await answer('GET productCategory/a/subtree', [category('a1', 'a')]);
  const { filters, categories, products } = held();
  expect([filters, categories, products].map(idsOf)).toEqual([['b'], ['b1'], ['of b']]);
});

test('a category that a colleague has deleted leads to what is left above it', async () => {
  const { catalog, held, answerLevel } = start();
  const told = vi.fn();
  catalog.failures.on('gone', told);
  catalog.changeFilters([a, b]);
  await answerLevel('GET productCategory/b/subtree', [category('b1', 'b')]);
  void catalog.requestCategoriesAndProducts();
  await answerLevel('GET productCategory/b/subtree', 404);
  await answerLevel('GET productCategory/a/subtree', 404);
  await answerLevel('GET productCategory', [category('c')]);
  expect([held().filters, held().categories].map(idsOf)).toEqual([[], ['c']]);
  expect(told).toHaveBeenCalledTimes(2);
});

test('a level that fails is told, and the path returns to the tiles that stand', async () => {
  const { catalog, held, answerLevel } = start();
  const told = vi.fn();
  catalog.failures.on('level', told);
  void catalog.requestCategoriesAndProducts();
  await answerLevel('GET productCategory', [a], [product('Saw'), product('Pump')]);
  catalog.changeFilters(a);
  await answerLevel('GET productCategory/a/subtree', [b], [product('Saw')]);
  catalog.changeFilters(b);
  await answerLevel('GET productCategory/b/subtree', 500);
  const { filters, categories, products, allProducts } = held();
  expect([filters, categories, products, allProducts].map(idsOf)).toEqual([
    ['a'],
    ['b'],
    ['Saw'],
    ['Saw', 'Pump'],
  ]);
  expect(told).toHaveBeenCalledOnce();
});

const restricted = { config: { showAllProducts: false } };

test.each<[string, Partial<Catalog>, string[]]>([
  ['every level', { filters: [a] }, ['Saw', 'Drill']],
  [
    'a search in any case, with the blank of a phone keyboard',
    { filters: [a], searchText: 'RIL ' },
    ['Drill'],
  ],
  ['the restricted root', restricted, []],
  ['the restricted root without categories', { ...restricted, categories: [] }, []],
  ['a search at the restricted root', { ...restricted, searchText: 'p' }, ['Pump']],
  [
    'the switch at the restricted root',
    { ...restricted, allProductsChecked: true },
    ['Saw', 'Drill', 'Pump'],
  ],
  ['a restricted inner level', { ...restricted, filters: [a] }, []],
  ['a search at a restricted inner level', { ...restricted, filters: [a], searchText: 'p' }, []],
  ['a restricted leaf', { ...restricted, filters: [a], categories: [] }, ['Saw', 'Drill']],
])('the products of %s', (_, change, expected) => {
  const products = [product('Saw'), product('Drill')];
  const catalog = {
    ...catalogSlice.of({}),
    products,
    allProducts: [...products, product('Pump')],
    categories: [b],
  };
  expect(idsOf(filterProducts({ ...catalog, ...change }, ({ en = '' }) => en))).toEqual(expected);
});

test('the tree takes children before their parents, and passes over circles', () => {
  const circles = [category('x', 'y'), category('y', 'x'), category('a', 'a1')];
  expect(treeOf([category('a1', 'a'), a, ...circles])).toEqual([
    {
      category: a,
      children: [{ category: category('a1', 'a'), children: [{ category: circles[2], children: [] }] }],
    },
  ]);
});

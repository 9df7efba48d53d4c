// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { state } from '../../../../shared/state.ts';
import { keepBookmarks } from '../../../../ui/hooks/testing.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import type { Kit } from '../../../../ui/kit.ts';
import { historyStateService } from '../../../app/addresses/historyStateService.ts';
import { featuresSlice } from '../../../app/user/userSlice.ts';
import { createConference } from '../../conference/conference.ts';
import { button, press, showScreen } from '../../instructions/testing.tsx';
import { createProductEditorActions } from '../editor/productEditor.ts';
import { productEditorSlice } from '../editor/productEditorSlice.ts';
import { category } from '../testing.ts';
import { createCatalog } from './catalog.ts';
import { catalogSlice } from './catalogSlice.ts';
import ProductCatalog from './ProductCatalog.tsx';

const model = (_id: string, status?: object) => ({ _id, filename: `${_id}.stp`, metadata: { status } });

const SAW = {
  _id: 'saw',
  name: { de: '<b>Säge</b>' },
  sections: [
    { id: '1', name: { en: 'Nothing yet' } },
    {
      id: '2',
      name: { en: 'Care' },
      instructions: [{ _id: 'oil', title: { en: 'Oil it' } }],
      models: ['blade', 'unconverted', 'unknown'],
      linkButtons: [
        { label: 'Shop', url: 'example.com/a' },
        { label: 'Trap', url: 'javascript:alert(1)//@example.com' },
        { label: 'Intranet', url: 'intranet' },
        { label: 'No address', url: '' },
      ],
    },
  ],
};

async function show(
  features: string[],
  change: Record<string, unknown> = {},
  query = '',
  kit?: Partial<Kit>,
) {
  const answers: Record<string, unknown> = {
    'GET product/get/config': { showAllProducts: true },
    'GET product': [SAW, null],
    'GET productCategory': [category('tools')],
    'GET cadModels/productModels/': [model('unconverted'), model('blade', { state: 0 })],
    ...change,
  };
  const shown = await showScreen(null, answers, kit);
  const optional = Object.fromEntries(features.map((id) => [id, { isEnabled: true, hasToBeRole: [] }]));
  shown.widgets.widgetsStore.dispatch(
    featuresSlice.action('FEATURES/FEATURES_INIT', { featureList: { optional } }),
  );
  const authorization = { read: [], write: ['PRODUCTS_CARE'] };
  shown.rerender(
    <ProductCatalog params={{}} query={new URLSearchParams(query)} authorization={authorization} />,
  );
  return { ...shown, answers };
}

const headings = () => screen.queryAllByRole('heading', { level: 4 }).map(({ textContent }) => textContent);
const isThere = (name: string) => screen.queryByRole('button', { name }) !== null;

test('a section counts all that it links, and offers what can be opened', async () => {
  const { shell } = await show(['CAD_VIEWER']);
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  await press('<b>Säge</b>', '2. Care');
  expect((await button('1. Nothing yet')).disabled).toBe(true);
  expect(headings()).toEqual(['3D models (3)', 'Related links (3)']);
  expect(isThere('Intranet')).toBe(false);

  await press('Trap', 'Shop');
  expect(opened.mock.calls).toEqual([
    ['https://example.com/a', '_blank', expect.stringContaining('noopener')],
  ]);

  fireEvent.change(screen.getByLabelText('Model quality'), { target: { value: '2' } });
  await press('Start');
  expect(shell.heard).toEqual([
    {
      eventName: 'products:open-cad-viewer',
      content: { model: model('blade', { state: 0 }), qualitySetting: '2' },
    },
  ]);
});

test('voice glasses can scroll to the products and sections that lie out of sight', async () => {
  await show([], {}, '', { isHmt1: true });
  const scrollTo = vi.spyOn(window, 'scrollTo');
  await press('Scroll Down');
  expect(scrollTo).toHaveBeenCalled();
  await press('<b>Säge</b>', 'Scroll Down');
  expect(document.querySelector('.products-detail-scroller')!.scrollTop).toBe(200);
  // The glasses press every button of that name, also one that a dialog covers.
  expect(screen.getAllByRole('button', { name: 'Scroll Down', hidden: true })).toHaveLength(1);
});

test('a hand-over that no run gave back restores nothing, and is gone', async () => {
  historyStateService.store({ from: 'products', catalogState: { productOpen: true, product: SAW } });
  await show([], {}, 'state=history-state-service');
  await button('<b>Säge</b>');
  expect([screen.queryByRole('dialog'), historyStateService.get()]).toEqual([null, null]);
});

test.each([
  ['its own way out', 'state=history-state-service'],
  ['Back or a call', ''],
])('after a run that was left by %s, the product and its section are open as before', async (_, query) => {
  const { widgets, rerender, shell } = await show(['INSTRUCTIONS']);
  shell.send('communication:data', { bookmarks: keepBookmarks() });
  await press('<b>Säge</b>', '2. Care', 'Start');
  expect(widgets.router.path.get()).toBe('/instructions/run/oil?state=history-state-service');
  rerender(<p>A run</p>);
  if (query)
    historyStateService.store(Object.assign({}, historyStateService.get(), { from: 'instructions' }));

  const authorization = { read: [], write: [] };
  rerender(<ProductCatalog params={{}} query={new URLSearchParams(query)} authorization={authorization} />);
  expect((await button('2. Care')).getAttribute('aria-expanded')).toBe('true');
  await press('Close', '<b>Säge</b>');
  expect((await button('2. Care')).getAttribute('aria-expanded')).toBe('false');
});

test('in a call, the file of a product is shared, by who may open something for the others', async () => {
  const files = [{ id: 'plan', name: 'plan.pdf', fileType: 'application' }];
  const section = { id: '1', files, models: ['blade'] };
  const { widgets, shell } = await show(['CAD_VIEWER'], {
    'GET product': [{ ...SAW, sections: [section] }],
  });
  const { addConferenceInformation } = widgets.service(createConference);
  const tell = (isRestricted: boolean) => act(() => addConferenceInformation({ callID: 'C', isRestricted }));
  tell(true);
  await press('<b>Säge</b>', /^1\./);
  expect(['Share information plan.pdf', 'Start'].map(isThere)).toEqual([false, false]);
  tell(false);
  expect(isThere('Start')).toBe(true);
  await press('Share information plan.pdf');
  expect(shell.heard).toContainEqual({
    eventName: 'products:share-file-in-conference',
    content: { fileID: 'plan', fileType: 'application' },
  });
});

test('the category that somebody left for a shared file is there again, and no other is loaded before it', async () => {
  const { widgets, shell, rerender } = await show([]);
  await button('tools');
  rerender(<p>A file</p>);
  const load = vi.spyOn(widgets.service(createCatalog), 'requestCategoriesAndProducts');
  const bookmarks = keepBookmarks();
  bookmarks.keep('PRODUCTS level', { view: { level: 'tools' } });
  shell.send('communication:data', { bookmarks });
  const authorization = { read: [], write: [] };
  rerender(<ProductCatalog params={{}} query={new URLSearchParams()} authorization={authorization} />);
  await waitFor(() => expect(widgets.router.path.get()).toBe('/products/tools'));
  expect(load).not.toHaveBeenCalled();
});

test('the level and its address lead each other, also from an address that a new frame opens', async () => {
  const { widgets, shell, rerender } = await show([], {
    'GET productCategory': [category('tools'), category('saws', 'tools')],
    'GET productCategory/tools/subtree': [category('saws', 'tools')],
    'GET productCategory/saws/subtree': [],
  });
  const path = () => catalogSlice.of(widgets.widgetsStore.getState()).filters.map(({ _id }) => _id);
  const askAgain = vi.spyOn(widgets.service(createCatalog), 'requestCategoriesAndProducts');
  function Routed() {
    const [, , id] = useValue(widgets.router.path).split('/');
    const params: Record<string, string> = id ? { category: id } : {};
    return (
      <ProductCatalog params={params} query={new URLSearchParams()} authorization={{ read: [], write: [] }} />
    );
  }
  widgets.router.go('/products/saws');
  rerender(<Routed />);
  await waitFor(() => expect(path()).toEqual(['tools', 'saws']));
  shell.send('route', '/products/tools');
  await waitFor(() => expect(path()).toEqual(['tools']));
  await press('saws');
  await waitFor(() => expect(widgets.router.path.get()).toBe('/products/saws'));
  shell.send('route', '/products');
  await waitFor(() => expect(path()).toEqual([]));
  expect(widgets.router.path.get()).toBe('/products');
  // The levels that were left are not asked for.
  expect(askAgain).not.toHaveBeenCalled();
  // An instruction that was started from a product leads back by an address with a query.
  for (const chosen of ['/products', '/products?state=history-state-service']) {
    askAgain.mockClear();
    shell.send('route', chosen);
    expect(askAgain).toHaveBeenCalledOnce();
  }
});

test.each([
  ['leads to the top', undefined, '/products'],
  ['leaves the screen to a call that was accepted meanwhile', '/conference', '/conference'],
])('an address of a category that is gone %s', async (_, meanwhile, shown) => {
  const { widgets, shell, rerender } = await show([]);
  let answer = (_isThere: boolean) => {};
  const entering = new Promise<boolean>((resolve) => (answer = resolve));
  vi.spyOn(widgets.service(createCatalog), 'enter').mockReturnValue(entering);
  shell.send('route', '/products/gone');
  const authorization = { read: [], write: [] };
  rerender(
    <ProductCatalog
      params={{ category: 'gone' }}
      query={new URLSearchParams()}
      authorization={authorization}
    />,
  );
  if (meanwhile) shell.send('route', meanwhile);
  await act(async () => answer(false));
  expect(widgets.router.path.get()).toBe(shown);
});

test('a category that was opened without a line is there once that is back', async () => {
  const isLineUp = state(false);
  const answers: Record<string, unknown> = {};
  const authorization = { read: [], write: [] };
  const catalog = (
    <ProductCatalog
      params={{ category: 'saws' }}
      query={new URLSearchParams()}
      authorization={authorization}
    />
  );
  await showScreen(catalog, answers, { isLineUp });
  await button('Try again');
  Object.assign(answers, {
    'GET product/get/config': {},
    'GET product': [SAW],
    'GET productCategory': [category('tools'), category('saws', 'tools')],
    'GET productCategory/saws/subtree': [category('band saws', 'saws')],
    'GET cadModels/productModels/': [],
  });
  isLineUp.set(true);
  await button('band saws');
});

test('a catalogue and a tree that fail say so, and come at the next try', async () => {
  const { answers } = await show([], { 'GET productCategory': 500 });
  const retry = await button('Try again');
  expect(screen.queryByText('No products available')).toBeNull();
  answers['GET productCategory'] = [category('tools')];
  fireEvent.click(retry);
  await button('tools');

  answers['GET productCategory'] = 500;
  await press('All categories (tree selection)');
  await button('Try again');
  answers['GET productCategory'] = [category('tools'), category('saws', 'tools')];
  await press('Try again', 'Expand all');
  expect(isThere('saws')).toBe(true);
});

test('a deletion tells how it went, and only a successful one takes the tile away', async () => {
  const { answers } = await show(['PRODUCTS_CARE'], { 'DELETE productCategory/tools': 500 });
  const remove = async () => {
    await press('Delete');
    await screen.findByRole('dialog', { name: 'Delete: tools' });
    await press('Delete');
  };
  await press('Options for tools');
  await remove();
  await screen.findByRole('dialog', { name: 'Error' });
  await press('OK');

  answers['DELETE productCategory/tools'] = {};
  await button('tools');
  await remove();
  await screen.findByText('The content was successfully deleted.');
  await press('OK');
  await button('<b>Säge</b>');
  expect(['tools', 'Hide categories'].filter(isThere)).toEqual([]);
});

test('the options of a tile at the lower edge come into sight', async () => {
  await show(['PRODUCTS_CARE']);
  const shown = vi.spyOn(Element.prototype, 'scrollIntoView');
  await press('Options for <b>Säge</b>');
  const copy = await button('Copy');
  expect(shown.mock.contexts.some((part) => (part as Element).contains(copy))).toBe(true);
});

test('a copy takes what was ticked into the create form', async () => {
  const { widgets } = await show(['PRODUCTS_CARE']);
  await press('Options for <b>Säge</b>', 'Copy');
  fireEvent.click(screen.getByRole('checkbox', { name: 'Product sections' }));
  await press('Copy');
  await expect.poll(widgets.router.path.get).toBe('/products/create/product');
  widgets.service(createProductEditorActions).open();
  await expect
    .poll(() => productEditorSlice.of(widgets.widgetsStore.getState()).product)
    .toMatchObject({ name: SAW.name, sections: [] });
});

test('an open product that a colleague has changed is up to date when the line comes back', async () => {
  const { answers, shell } = await show([]);
  await press('<b>Säge</b>');
  await press(/Care/);
  answers['GET product'] = 500;
  shell.send('register');
  answers['GET product'] = [
    { ...SAW, name: { de: 'Band saw' }, sections: [{ id: '0', name: { en: 'New' } }, ...SAW.sections] },
  ];
  shell.send('register');
  await screen.findByRole('heading', { name: 'Band saw' });
  // What was unfolded has another place by now.
  expect(
    screen.queryAllByRole('button', { expanded: true, name: /^\d/ }).map((one) => one.textContent),
  ).toEqual([expect.stringContaining('3. Care')]);
  expect(screen.queryByText('An error has occurred')).toBeNull();
});

test('a reader whose document was replaced gets the new one', async () => {
  const withManual = (id: string) => ({
    ...SAW,
    sections: [{ id: '1', name: { en: 'Manuals' }, files: [{ id, name: id, fileType: 'image' }] }],
  });
  const { answers } = await show([], { 'GET product': [withManual('old')] });
  await press('<b>Säge</b>', /Manuals/);
  answers['GET product/saw'] = withManual('new');
  answers['GET product'] = [withManual('new')];
  const picture = () => document.querySelector('.media-list-card img')!;
  fireEvent.error(picture());
  await waitFor(() => expect(picture().getAttribute('src')).toContain('new'));
});

// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { state } from '../../../../shared/state.ts';
import { button, press, showScreen } from '../../instructions/testing.tsx';
import ProductEditor from '../editor/ProductEditor.tsx';

test('a product that was opened without a line is there once that is back', async () => {
  const isLineUp = state(false);
  const answers: Record<string, unknown> = {};
  const editor = <ProductEditor params={{ id: 'saw' }} query={new URLSearchParams()} />;
  await showScreen(editor, answers, { isLineUp });
  await button('Try again');
  answers['GET product/saw'] = {
    _id: 'saw',
    name: { en: 'Saw' },
    description: {},
    categories: [],
    sections: [],
  };
  isLineUp.set(true);
  expect(await screen.findByDisplayValue('Saw')).toBeTruthy();
});

test('another product begins at the top of its form, where its title belongs', async () => {
  const editor = <ProductEditor params={{}} query={new URLSearchParams()} />;
  await showScreen(editor, { 'POST product': { _id: 'saw' } });
  fireEvent.change(await screen.findByRole('textbox', { name: 'Title' }), { target: { value: 'Saw' } });
  window.scrollTo(0, 600);
  await press('Create');
  await screen.findByText('Create another product');
  expect(window.scrollY).toBe(600);
  await press('Create another product');
  expect(window.scrollY).toBe(0);
});

test('whoever was called away from an editor is led from it to the category from which they came', async () => {
  const { widgets, shell, rerender } = await showScreen(null);
  const bookmarks = { find: () => ({ view: { level: 'tools' } }), keep: () => {} };
  shell.send('communication:data', { bookmarks });
  rerender(<ProductEditor params={{}} query={new URLSearchParams()} />);
  await press('Cancel');
  expect(widgets.router.path.get()).toBe('/products/tools');
});

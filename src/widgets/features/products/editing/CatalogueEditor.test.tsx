// @vitest-environment happy-dom
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { state } from '../../../../shared/state.ts';
import { button, showScreen } from '../../instructions/testing.tsx';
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

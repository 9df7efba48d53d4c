// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import type { PdfPage } from './pdfPage.ts';
import { englishWords, Toolbar } from './Toolbar.tsx';

test('a page can be named in the wide digits of an input method', () => {
  const view = state({ page: 1, pageCount: 20, scale: 1, isLaidOut: true });
  const showPage = vi.fn<(page: number) => void>();
  render(<Toolbar pdfPage={{ view, showPage } as Partial<PdfPage> as PdfPage} words={state(englishWords)} />);
  const field = screen.getByRole('textbox');
  fireEvent.change(field, { target: { value: '１２' } });
  fireEvent.blur(field);
  expect(showPage).toHaveBeenCalledExactlyOnceWith(12);
});

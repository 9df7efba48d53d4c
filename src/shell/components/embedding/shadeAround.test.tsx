// @vitest-environment happy-dom
import { cleanup, fireEvent, render, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { ShadeAround } from './ShadeAround.tsx';

afterEach(cleanup);

it('darkens the page around a frame in which a dialog is open, and takes a press there for one beside the dialog', async () => {
  const frame = document.createElement('iframe');
  const page = document.implementation.createHTMLDocument();
  Object.defineProperty(frame, 'contentDocument', { value: page });
  render(<ShadeAround frame={frame} />);
  const shade = () => document.querySelector('.shade-around');
  expect(shade()).toBeNull();

  const dialog = page.body.appendChild(page.createElement('div'));
  dialog.className = 'dialog-window';
  dialog.innerHTML = '<div class="dialog-backdrop" style="background-color: black"></div>';
  const close = vi.fn<() => void>();
  dialog.firstElementChild!.addEventListener('click', close);
  await waitFor(() => expect(shade()).not.toBeNull());
  fireEvent.click(shade()!);
  expect(close).toHaveBeenCalledOnce();

  dialog.remove();
  await waitFor(() => expect(shade()).toBeNull());
});

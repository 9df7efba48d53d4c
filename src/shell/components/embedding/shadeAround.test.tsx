// @vitest-environment happy-dom
import { cleanup, fireEvent, render, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { ShadeAround } from './ShadeAround.tsx';

afterEach(cleanup);

it.each([
  ['dialog', 'dialog-window', 'dialog-backdrop'],
  ['calendar', 'date-field-popup', 'MuiBackdrop-root'],
])(
  'darkens the page around a frame in which a %s is open, and takes a press there for one beside it',
  async (_, name, backdrop) => {
    const frame = document.createElement('iframe');
    const page = document.implementation.createHTMLDocument();
    Object.defineProperty(frame, 'contentDocument', { value: page });
    render(<ShadeAround frame={frame} />);
    const shade = () => document.querySelector('.shade-around');
    expect(shade()).toBeNull();

    const dialog = page.body.appendChild(page.createElement('div'));
    dialog.className = name;
    dialog.innerHTML = `<div class="${backdrop}" style="background-color: black"></div>`;
    const close = vi.fn<() => void>();
    dialog.firstElementChild!.addEventListener('click', close);
    await waitFor(() => expect(shade()).not.toBeNull());
    fireEvent.click(shade()!);
    expect(close).toHaveBeenCalledOnce();

    dialog.remove();
    await waitFor(() => expect(shade()).toBeNull());
  },
);

// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';

import { usePageFocus } from './usePageFocus.ts';

afterEach(cleanup);

function App({ page, content, above }: { page?: string; content?: ReactNode; above?: ReactNode }) {
  usePageFocus(page, 'main');
  return (
    <>
      <main>{content}</main>
      {above}
    </>
  );
}

const field = <input autoFocus aria-label="Name" />;
const dialog = (
  <dialog open aria-modal="true">
    {field}
  </dialog>
);

it.each([
  ['moves to a new page', 'start', {}, 'main'],
  ['stays where it is for the first page', undefined, {}, 'body'],
  ['is left to a page that sets it', 'start', { content: field }, 'input'],
  ['is left to an open dialog', 'start', { above: dialog }, 'input'],
])('the focus %s', (_, before, shown, focused) => {
  const { rerender } = render(<App page={before} />);
  rerender(<App page="next" {...shown} />);
  expect(document.activeElement?.localName).toBe(focused);
});

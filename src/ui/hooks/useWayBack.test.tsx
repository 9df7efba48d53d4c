// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';

import { useWayBack } from './useWayBack.ts';

function Picture() {
  const { onFocus, goBack } = useWayBack();
  return (
    <button type="button" onFocus={onFocus} onKeyDown={goBack}>
      Picture
    </button>
  );
}

it('leads back from a picture also after another window had the keys', () => {
  render(
    <>
      <button type="button">Pencil</button>
      <Picture />
    </>,
  );
  const [pencil, picture] = [screen.getByText('Pencil'), screen.getByText('Picture')];
  fireEvent.focusIn(picture, { relatedTarget: pencil });
  fireEvent.focusIn(picture, { relatedTarget: null });
  fireEvent.keyDown(picture, { key: 'Escape' });
  expect(document.activeElement).toBe(pencil);
});

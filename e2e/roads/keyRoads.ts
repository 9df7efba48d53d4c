import { expect } from 'vitest';

import type { Person } from './person.ts';

/** Runs in the shell's page: the name of the control with the focus, in the frame too. */
export function focusedName() {
  const outer = document.activeElement;
  const control = outer instanceof HTMLIFrameElement ? outer.contentDocument?.activeElement : outer;
  if (!control?.matches('button')) return control?.localName;
  return control.ariaLabel ?? (control.querySelector('.feature-tile-title, [lang]') ?? control).textContent;
}

/** Walks there with the keys of glasses. */
export async function stepTo({ page }: Person, name: string) {
  await expect
    .poll(
      async () => {
        await page.keyboard.press('ArrowRight');
        return page.evaluate(focusedName);
      },
      { timeout: 15_000 },
    )
    .toBe(name);
}

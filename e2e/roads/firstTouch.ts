import type { Frame, Page } from 'playwright-core';

/** Which of these buttons can be pressed in the very moment in which they show. */
export const firstTouch = (page: Frame | Page, selector: string) =>
  page.evaluate(
    (wanted) =>
      new Promise<string[]>((resolve) => {
        const look = () => {
          const buttons = [...document.querySelectorAll(wanted)];
          if (buttons.length === 0) return requestAnimationFrame(look);
          const pressed = buttons.filter((button) => {
            const { x, y, width, height } = button.getBoundingClientRect();
            return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
          });
          return resolve(pressed.map((button) => button.textContent));
        };
        look();
      }),
    selector,
  );

import type Quill from 'quill';

import type { Kit } from '../kit.ts';

const BUTTONS = '.ql-tooltip :is(.ql-action, .ql-remove)';

/** The theme's tooltip for changing or removing a link has anchors without an address, which no key reaches. */
export function operateLinkTooltip(quill: Quill, openLink: Kit['openLink']): void {
  const box = quill.container;
  // The theme hides the tooltip with the focus still in it.
  const returnToText = () =>
    box.querySelector('.ql-tooltip.ql-hidden') && quill.focus({ preventScroll: true });

  for (const button of box.querySelectorAll<HTMLElement>(BUTTONS)) {
    button.setAttribute('role', 'button');
    button.setAttribute('vuzix-focus', 'true');
    button.tabIndex = 0;
    button.addEventListener('click', returnToText);
    button.addEventListener('keydown', (press) => {
      if (press.key !== 'Enter' && press.key !== ' ') return;
      press.preventDefault();
      button.click();
    });
  }
  const preview = box.querySelector<HTMLAnchorElement>('.ql-preview')!;
  preview.addEventListener('click', (click) => {
    click.preventDefault();
    openLink(preview.href);
  });
  const field = box.querySelector<HTMLElement>('.ql-tooltip input')!;
  field.dataset.link = 'https://';
  field.inputMode = 'url';
  field.addEventListener('keydown', (press) => {
    // It ends the change of the address, not the dialog around the editor.
    if (press.key === 'Escape') press.stopPropagation();
    returnToText();
  });
}

export function nameLinkTooltip(box: Element, t: Kit['t']): void {
  const words = (className: string, textContent: string) =>
    Object.assign(document.createElement('span'), { className, textContent });
  const [change, remove] = box.querySelectorAll(BUTTONS);
  change!.replaceChildren(
    words('ql-when-shown', t('general.button.edit')),
    words('ql-when-edited', t('general.button.apply')),
  );
  remove!.textContent = t('reusable.editor.link.remove');
  box.querySelector('.ql-tooltip input')!.setAttribute('aria-label', t('reusable.editor.link'));
}

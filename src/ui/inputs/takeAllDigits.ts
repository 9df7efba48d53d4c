import { inLatinDigits } from '../../shared/rules/serviceNumber.ts';

const NUMBERS = '[type="number"], [inputmode="numeric"], [inputmode="decimal"], [role="spinbutton"]';

/** The digits of other scripts count in each field for a number or a date. By themselves these take none of them. */
export function takeAllDigits(page: Document): void {
  const digitsFor = ({ data, target }: InputEvent | CompositionEvent) => {
    const digits = data && inLatinDigits(data);
    return digits !== data && (target as Element).matches(NUMBERS) ? digits : null;
  };
  const isField = ({ target }: Event) => (target as Element).matches('input');

  page.addEventListener(
    'beforeinput',
    (event) => {
      const digits = digitsFor(event);
      if (!digits || (event.isComposing && isField(event))) return;
      event.preventDefault();
      page.execCommand('insertText', false, digits);
    },
    true,
  );
  // An input method writes until the person confirms. A field that changed its text meanwhile would get it twice.
  page.addEventListener(
    'input',
    (event) => {
      const { isComposing } = event as InputEvent;
      if (isComposing && isField(event) && digitsFor(event as InputEvent)) event.stopImmediatePropagation();
    },
    true,
  );
  page.addEventListener('compositionend', (event) => {
    if (isField(event) && digitsFor(event))
      event.target!.dispatchEvent(new InputEvent('input', { bubbles: true }));
  });
}

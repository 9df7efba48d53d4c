import { inLatinDigits } from '../../shared/rules/serviceNumber.ts';

const NUMBERS = '[type="number"], [inputmode="numeric"], [inputmode="decimal"], [role="spinbutton"]';

/** The digits of other scripts count in each field for a number or a date. By themselves these take none of them. */
export function takeAllDigits(page: Document): void {
  page.addEventListener(
    'beforeinput',
    (event) => {
      const { data, target } = event;
      const digits = data && inLatinDigits(data);
      if (!digits || digits === data || !(target as Element).matches(NUMBERS)) return;
      event.preventDefault();
      page.execCommand('insertText', false, digits);
    },
    true,
  );
}

import type { Widgets } from '../../../app/widgets.ts';

export interface ColorService {
  /** Takes "rgb(…)", "rgba(…)" and the three bare numbers of the theme's variables. */
  RGBToHex(text: string | undefined): string;
  /** The theme's primary colour, as it was when the conference first asked. */
  readonly primary: string;
}

export function createColorService({ createLogger }: Pick<Widgets, 'createLogger'>): ColorService {
  const logger = createLogger('Color Service');

  function RGBToHex(text: string | undefined): string {
    const parts = text?.match(/[\d.]+/g)?.slice(0, 3);
    if (parts?.length === 3) {
      return `#${parts.map((part) => Math.round(Number(part)).toString(16).padStart(2, '0')).join('')}`;
    }
    logger.error(`Unable to transform rgb: ${text} to hex.`);
    return '#ffffff';
  }

  let primary: string | undefined;
  return {
    RGBToHex,
    get primary() {
      return (primary ??= RGBToHex(getComputedStyle(document.body).getPropertyValue('--primary-color')));
    },
  };
}

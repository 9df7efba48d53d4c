import { OWN_COLOURS } from '../../shared/texts/ownColours.ts';

/** Whether a colour is pale. It is written as in style sheets: "rgb(255, 255, 0)", or a name. */
function isPale(colour: string): boolean {
  const [red = 0, green = 0, blue = 0] = (colour.match(/\d+/g) ?? []).map(Number);
  return colour === 'white' || 0.3 * red + 0.6 * green + 0.1 * blue > 150;
}

/** A dark theme shows these texts on white, or their words could not be read. Pale words were written on a dark ground. */
export function setGround(box: HTMLElement): void {
  const coloured = [...box.querySelectorAll<HTMLElement>(OWN_COLOURS)];
  box.classList.toggle(
    'is-on-white',
    coloured.some(({ style }) => !isPale(style.color)),
  );
}

import type { Kit } from '../kit.ts';

function goToSection(text: HTMLElement, name: string): void {
  const isMeant = ({ dataset: { anchor = '' } }: HTMLElement) =>
    anchor === name || encodeURI(anchor) === name;
  const section = [...text.querySelectorAll<HTMLElement>('[data-anchor]')].find(isMeant);
  const target = section ?? (name === '' || name === 'top' ? text : null);
  if (!target) return;
  target.scrollIntoView();
  // Keys and screen readers go on from there.
  if (!target.matches('a[href]')) target.tabIndex = -1;
  target.focus({ preventScroll: true });
}

/** A click in a stored text: `#section` stays in it, every other link leads out of the app. */
export function followLink(
  click: Event,
  text: HTMLElement,
  { server, openLink }: Pick<Kit, 'server' | 'openLink'>,
): void {
  const link = click.target instanceof Element ? click.target.closest('a') : null;
  const address = link?.getAttribute('href')?.trim();
  if (address === undefined) return;
  click.preventDefault();
  if (address.startsWith('#')) return goToSection(text, address.slice(1));
  try {
    // The pages of the phone and desktop apps don't come from the server that a short address means.
    if (address) openLink(new URL(address, server ? `${server}/` : location.href).href);
  } catch {
    // What is no address leads nowhere.
  }
}

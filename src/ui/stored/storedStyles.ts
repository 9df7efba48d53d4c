/** What could fetch an address, or hide that it does. Data, and parts of the same drawing, need no request. */
const REACHES_OUT = /url\((?!["']?(?:data:|#))|(?:image-set|image|src|var|attr)\(|\\/i;

export const reachesOut = (value: string): boolean => REACHES_OUT.test(value);

/** Takes out of an element's own style what isn't wanted, and what would tell another host where it is shown. */
export function cleanStyle({ style }: ElementCSSInlineStyle, isWanted: (property: string) => boolean): void {
  for (const property of Array.from(style)) {
    const value = style.getPropertyValue(property);
    // The parts of a shorthand that holds a variable read as empty.
    if (!value || reachesOut(value) || !isWanted(property)) style.removeProperty(property);
  }
}

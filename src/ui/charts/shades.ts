const PALEST = 0.12;
const STRONGEST = 0.5;

/**
 * How strongly each of `count` marks is painted in the primary colour. Neighbours differ well, the same count always gives
 * the same shades, and the page's text can be read on all of them in both themes.
 */
export function shadesFor(count: number): number[] {
  const half = Math.ceil(count / 2);
  return Array.from({ length: count }, (_, index) => {
    const rank = index % 2 === 0 ? index / 2 : half + (index - 1) / 2;
    return count < 2 ? STRONGEST / 2 : PALEST + ((STRONGEST - PALEST) * rank) / (count - 1);
  });
}

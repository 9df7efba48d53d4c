import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { create } from 'fontkit';

function open(path: string) {
  const content = readFileSync(createRequire(import.meta.url).resolve(path));
  const font = create(content);
  return {
    content,
    has: (code: number) => 'hasGlyphForCodePoint' in font && font.hasGlyphForCodePoint(code),
  };
}

/** The library's own fonts silently garble all but Western European letters. */
export const FONTS = {
  regular: open('dejavu-fonts-ttf/ttf/DejaVuSans.ttf'),
  bold: open('dejavu-fonts-ttf/ttf/DejaVuSans-Bold.ttf'),
  /** Coarse, but it has Chinese, Japanese, Korean and Thai. */
  universal: open('@fontsource/unifontex/files/unifontex-latin-400-normal.woff'),
};

export type FontName = keyof typeof FONTS;

export const fontFor = (character: string, wanted: FontName) =>
  ([wanted, 'regular', 'universal'] as const).find((name) => FONTS[name].has(character.codePointAt(0)!));

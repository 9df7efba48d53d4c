/*
 * Lays screenshots out as framed images on one page and saves a photograph of it as a WebP file
 * under docs. saveSheet builds the page from a string with each picture inside it as a data URL,
 * so no server is needed.
 */
import { mkdir } from 'node:fs/promises';

import { chromium } from 'playwright-core';
import sharp from 'sharp';

import { BROWSER } from '../roads/person.ts';

/** Device frames on a clear ground, for light and dark pages. */
const LOOK = `
  body { margin: 0; display: flex; justify-content: center; align-items: center; gap: 20px; padding: 12px }
  img { display: block; flex: none; box-sizing: border-box; box-shadow: 0 3px 10px #0005 }
  .screen { border: 1px solid #8888; border-radius: 10px }
  .phone { border: 6px solid #202428; border-radius: 26px; outline: 1px solid #8888; outline-offset: -1px }
  .screen:has(+ .in-front) { margin-right: auto }
  .in-front { position: absolute; right: 12px; bottom: 12px }`;

export interface Print {
  /**
   * Must be a PNG, as the data URL declares it as one.
   */
  picture: Buffer;
  /**
   * A phone in front must directly follow a screen, which then moves to the left edge to make
   * room.
   */
  frame: 'screen' | 'phone' | 'phone in-front';
  width: number;
}

/** Puts screenshots side by side into a file of the README, sharp at half its size. */
export async function saveSheet(name: string, width: number, height: number, prints: Print[]) {
  const browser = await chromium.launch({ executablePath: BROWSER });
  try {
    // The file gets twice the given size: 880 by 440 becomes 1760 by 880 pixels.
    const page = await browser.newPage({ viewport: { width, height }, deviceScaleFactor: 2 });
    const images = prints.map(
      (print) =>
        `<img class="${print.frame}" width="${print.width}" src="data:image/png;base64,${print.picture.toString('base64')}">`,
    );
    // The body's padding takes 12 above and below, so 290 leaves 266 and the page just fills the
    // viewport.
    await page.setContent(`<style>body { height: ${height - 24}px } ${LOOK}</style>${images.join('')}`);
    const sheet = await page.screenshot({ omitBackground: true });
    await mkdir('docs', { recursive: true });
    await sharp(sheet).webp({ quality: 80, alphaQuality: 80, effort: 6 }).toFile(`docs/${name}.webp`);
  } finally {
    await browser.close();
  }
}

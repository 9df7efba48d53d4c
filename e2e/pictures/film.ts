/*
 * Photographs a 3D scene in a browser once and turns that still into a short film of a gently
 * shaking camera. makeFilm gets the screenshot from drawMachine, which serves the page from a
 * temporary Vite server, then cuts shifted windows out of it and writes their JPEGs back to back
 * to the given path.
 */
import { writeFile } from 'node:fs/promises';

import { chromium } from 'playwright-core';
import sharp from 'sharp';
import { createServer } from 'vite';

import { BROWSER } from '../roads/person.ts';

/** The size of the film in pixels. The drawing is larger, so that a hand can shake. */
const [WIDTH, HEIGHT] = [1280, 960];
/**
 * The shift is at most 12 * 0.9 = 10.8, so left runs from 1 to 23 and the window stays inside the
 * drawing, whose spare width is 24.
 */
const MARGIN = 12;
const FRAMES = 90;

async function drawMachine() {
  const server = await createServer({
    configFile: false,
    root: 'e2e/pictures',
    logLevel: 'error',
    optimizeDeps: { noDiscovery: true },
    server: { host: '127.0.0.1', port: 0, fs: { strict: false } },
  });
  await server.listen();
  const browser = await chromium.launch({
    executablePath: BROWSER,
    args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  });
  try {
    const page = await browser.newPage({
      viewport: { width: WIDTH + 2 * MARGIN, height: HEIGHT + 2 * MARGIN },
      deviceScaleFactor: 1,
    });
    await page.goto(`${server.resolvedUrls!.local[0]}machine.html`, { waitUntil: 'commit' });
    await page.waitForFunction(() => document.title === 'Drawn', undefined, { timeout: 120_000 });
    return await page.screenshot({ timeout: 120_000 });
  } finally {
    await browser.close();
    await server.close();
  }
}

/** What a camera films, in the form that Chromium takes for one. */
export async function makeFilm(path: string) {
  const machine = await sharp(await drawMachine()).toBuffer();
  const frames = Array.from({ length: FRAMES }, (_, frame) => {
    // frame stops at 89, so the last picture is one step short of the first and a repeated film
    // has no doubled frame.
    const time = (frame / FRAMES) * 2 * Math.PI;
    return sharp(machine)
      .extract({
        left: Math.round(MARGIN + MARGIN * Math.sin(time) * 0.9),
        top: Math.round(MARGIN + MARGIN * Math.sin(2 * time) * 0.5),
        width: WIDTH,
        height: HEIGHT,
      })
      .jpeg({ quality: 92 })
      .toBuffer();
  });
  await writeFile(path, Buffer.concat(await Promise.all(frames)));
}

/*
 * Bundles the caller module into one self-running script and evaluates it in a new page of a
 * person's browser.
 */
import { build } from 'vite';

import type { Person } from './person.ts';

/**
 * Holds the promise, not the text, so pages opened at the same time share one build.
 */
let bundle: Promise<string> | undefined;

async function bundleCaller() {
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: { write: false, lib: { entry: 'e2e/caller.ts', formats: ['iife'], name: 'callerModule' } },
  });
  const [first] = [built].flat();
  if (!first || !('output' in first)) throw new Error('The caller was not built.');
  return first.output[0].code;
}

/** A page with `window.caller`, in a person's browser but without their host. */
export async function callerPage({ page: own }: Pick<Person, 'page'>) {
  const page = await own.context().browser()!.newPage();
  // The manifest gives the page the platform's origin without starting the app there.
  await page.goto(new URL('/manifest.json', own.url()).href);
  await page.evaluate(await (bundle ??= bundleCaller()));
  return page;
}

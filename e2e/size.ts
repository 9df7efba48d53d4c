import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { gzipSync } from 'node:zlib';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { print } from './roads/figures.ts';
import { type LocalPlatform, startPlatform } from './roads/localPlatform.ts';
import { person, type Person } from './roads/person.ts';
import { open } from './roads/roads.ts';

/** KB of scripts, as gzip sends them. */
const FIRST_PAGE = 180;
const EMBEDDED_PAGE = 60;

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** Adds up the scripts that a page fetched since it was last weighed, and didn't have. */
function weighScripts({ page }: Person) {
  const known = new Set<string>();
  let fresh: string[] = [];
  page.on('request', (request) => {
    const address = request.url();
    if (known.has(address) || !address.endsWith('.js')) return;
    known.add(address);
    fresh.push(address);
  });
  return async (what: string, limit: number) => {
    const scripts = await Promise.all(fresh.map(async (address) => (await fetch(address)).arrayBuffer()));
    fresh = [];
    const weight = scripts.reduce((sum, script) => sum + gzipSync(script).length, 0) / 1024;
    print(what, weight, `KB of ${limit}`);
    return weight;
  };
}

const TABLES = 'src/shell/texts';
const tables = readdirSync(TABLES)
  .map((file) => ({ code: basename(file, '.json'), content: readFileSync(join(TABLES, file)) }))
  .toSorted((one, other) => gzipSync(other.content).length - gzipSync(one.content).length);

test.each([tables.find(({ code }) => code === 'en')!, tables[0]!])(
  'the very first page is light in $code',
  async ({ code, content }) => {
    const visitor = await person(platform.address);
    onTestFinished(visitor.leave);
    await visitor.page.addInitScript(
      (language) => localStorage.setItem('ngStorage-selectedLanguage', JSON.stringify(language)),
      code,
    );
    const weigh = weighScripts(visitor);
    await visitor.page.goto('/');
    const save = JSON.parse(content.toString())['general.button.save'];
    await visitor.page.getByRole('dialog').getByRole('button', { name: save }).waitFor();
    await visitor.page.waitForLoadState('networkidle');
    const what = `The very first page in "${code}", with the device dialog`;
    expect(await weigh(what, FIRST_PAGE)).toBeLessThan(FIRST_PAGE);
  },
);

test('the tiles are light, and so is the embedded page', async () => {
  const regular = await person(platform.address);
  onTestFinished(regular.leave);
  await open(regular);
  await regular.page.goto('about:blank');
  const weigh = weighScripts(regular);
  await regular.page.goto('/');
  const tile = regular.page.getByRole('main').getByRole('button', { name: 'Get Service' });
  await tile.waitFor();
  await regular.page.waitForLoadState('networkidle');
  expect(await weigh('The first page with the devices chosen before', FIRST_PAGE)).toBeLessThan(FIRST_PAGE);

  await tile.click();
  await regular.widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  expect(await weigh('More for the embedded page', EMBEDDED_PAGE)).toBeLessThan(EMBEDDED_PAGE);
});

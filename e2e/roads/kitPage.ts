import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { build, preview } from 'vite';

import { startPlatform } from './localPlatform.ts';
import { person } from './person.ts';

/** Each section shows its name until its piece has been loaded. */
function isDrawn() {
  const sections = [...document.querySelectorAll('.stage > section')];
  return sections.length > 0 && sections.every(({ children }) => children.length > 1);
}

/** The page that shows the control kit, built anew, and somebody who looks at it. */
export async function startKitPage() {
  const platform = await startPlatform();
  process.env.PLATFORM = platform.address;
  const outDir = await mkdtemp(join(tmpdir(), 'kit-'));
  const config = { configFile: 'kit/vite.config.ts', logLevel: 'error', build: { outDir } } as const;
  await build(config);
  const server = await preview(config);
  const judge = await person(server.resolvedUrls!.local[0]!);
  const { page } = judge;

  return {
    ...judge,
    platform,
    async open(pieces: string, looks = 'theme=light') {
      await page.goto(`/kit/index.html?piece=${pieces}&${looks}`);
      await page.waitForFunction(isDrawn, undefined, { timeout: 60_000 });
      return page;
    },
    async close() {
      await judge.leave();
      await server.close();
      await platform.close();
      await rm(outDir, { recursive: true });
    },
  };
}

export type KitPage = Awaited<ReturnType<typeof startKitPage>>;

// Plays what people do in a real browser, or measures. Arguments pass on: npm run e2e -- -t "hang up"
import { findChromium } from './chromium.mjs';
import { build, install, run } from './tools.mjs';

await install();
// The stories dial it from a phone.
process.env.VITE_DIAL_IN_NUMBER ??= '+4930 23125000';
await build();
const CHROMIUM = await findChromium();
process.exitCode = await run(
  'npx',
  ['vitest', 'run', '--config', 'vitest.e2e.config.ts', ...process.argv.slice(2)],
  {
    env: { ...process.env, CHROMIUM },
  },
);

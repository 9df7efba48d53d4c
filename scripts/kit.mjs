// Shows every piece of the control kit with sample data, on a local platform of its own.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

import { build, install, root } from './tools.mjs';

await install();
await build();

const platform = fork(join(root, 'dist/platform/main.js'), {
  env: { ...process.env, DATA: join(root, 'data/kit'), PORT: '0' },
  stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
});
const [{ ready }] = await once(platform, 'message');
process.env.PLATFORM = ready;

const { createServer } = await import('vite');
const server = await createServer({ configFile: join(root, 'kit/vite.config.ts'), logLevel: 'warn' });
await server.listen();
console.log(`\nOpen ${new URL('/kit/index.html', server.resolvedUrls.local[0])}\n`);
if (process.stdout.isTTY) server.openBrowser();

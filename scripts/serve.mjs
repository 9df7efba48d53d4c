import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

import { build, install, root } from './tools.mjs';

/** Serves pages from their source, with hot reload, on a local platform of their own that ends with this process. */
export async function serve({ config, page, data }) {
  await install();
  await build();
  process.chdir(root);

  const { DATA = data, PORT } = process.env;
  const platform = fork(join(root, 'dist/platform/main.js'), {
    env: { ...process.env, DATA, PORT: '0' },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  platform.on('exit', (code) => process.exit(code ?? 1));
  const [{ ready }] = await once(platform, 'message');
  process.env.PLATFORM = ready;

  // The import stands here because the package may just have been installed.
  const { createServer } = await import('vite');
  const server = await createServer({
    configFile: config,
    logLevel: 'warn',
    server: { port: PORT ? Number(PORT) : undefined, open: process.stdout.isTTY ? page : false },
  });
  await server.listen();
  console.log(`\nOpen ${new URL(page, server.resolvedUrls.local[0])}\n`);
}

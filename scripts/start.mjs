// Installs and builds what is missing, then runs the local platform in this process, which signals then reach.
import { build, install, root } from './tools.mjs';

await install();
await build();

process.chdir(root);
await import('../dist/platform/main.js');

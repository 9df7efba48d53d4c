// Installs and builds what is missing, then runs the local platform in the foreground.
import { build, install, run } from './tools.mjs';

await install();
await build();

// Ctrl+C reaches the platform too: this process waits for it to close in peace.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => {});
process.exitCode = await run(process.execPath, ['dist/platform/main.js'], { shell: false });

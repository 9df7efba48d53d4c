import type { FullscreenRequest } from './bridge.ts';

declare module './contract.ts' {
  interface ToShell {
    'instructions:set-fullscreen': FullscreenRequest;
  }
}

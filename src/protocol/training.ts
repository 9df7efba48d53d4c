import type { FullscreenRequest } from './bridge.ts';

declare module './contract.ts' {
  interface ToShell {
    'training:set-fullscreen': FullscreenRequest;
  }
  interface Rest {
    'GET /api/training/me/progress': { answer: unknown[] };
  }
}

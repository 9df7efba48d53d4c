import type { ApiFamily } from './api.ts';
import type { DemoSteps } from './demo.ts';
import type { LiveFamily } from './live.ts';
import type { Platform } from './platform.ts';

/** All that the platform knows of a feature. */
export interface Plugin {
  api?: ApiFamily[];
  live?: LiveFamily[];
  demo?: DemoSteps;
  /** Before its first `await` it can still tell the clients. The records stay open until it is done. */
  stop?(platform: Platform): void | Promise<void>;
}

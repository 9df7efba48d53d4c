import type { Saving } from '../../../protocol/bridge.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../shell.ts';

/** What sends a save to its end loads with the first one. */
export function createLateSaving({ service }: Pick<Shell, 'service'>): Saving {
  let latest: Promise<Saving> | undefined;
  const load = async () => service((await loadCode(() => import('./saving.ts'))).createSaving);
  return {
    send: async (...request) => (await (latest = load())).send(...request),
    // Without its code nothing is under way.
    ended: async (name) => (await latest?.catch(() => undefined))?.ended(name),
  };
}

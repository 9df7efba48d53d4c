import type { Saving } from '../../../protocol/bridge.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../shell.ts';

/** What sends a save to its end loads with the first editor: an update of the server may take it away until the save. */
export function createLateSaving({ lateCode, service }: Pick<Shell, 'lateCode' | 'service'>): Saving {
  let latest: Promise<Saving> | undefined;
  const load = async () => service((await loadCode(() => import('./saving.ts'))).createSaving);
  return {
    async send(...request) {
      latest = latest?.catch(load) ?? load();
      latest.catch((error: unknown) => lateCode.fail(error));
      return (await latest).send(...request);
    },
    async ended(name) {
      // Without its code nothing is under way.
      const before = latest;
      latest ??= load();
      latest.catch(() => {});
      await (await before?.catch(() => undefined))?.ended(name);
    },
  };
}

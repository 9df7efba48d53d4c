import type { HookRecord } from '../../../protocol/webhooks.ts';
import type { Shell } from '../../core/shell.ts';
import { cleaned, type EditedHook } from './rules.ts';

/** The webhooks as administrators keep them. The server sends their requests. */
export function createHookService({ http }: Pick<Shell, 'http'>) {
  return {
    getHooks: (signal?: AbortSignal) => http.call('GET /api/hooks/', { signal }),
    getComponents: (signal?: AbortSignal) => http.call('GET /api/hookcomponents', { signal }),
    getComponent: (name: string, signal?: AbortSignal) =>
      http.call('GET /api/hookcomponents/:name', { name, signal }),
    updateHook: (hook: HookRecord) => http.call('PUT /api/hooks/:id', { id: String(hook._id), body: hook }),
    async saveHook(hook: EditedHook) {
      const body = cleaned(hook);
      await (body._id
        ? http.call('PUT /api/hooks/:id', { id: body._id, body })
        : http.call('POST /api/hooks/', { body }));
    },
    async deleteHook(hook: EditedHook) {
      await http.call('DELETE /api/hooks/:id', { id: String(hook._id), body: cleaned(hook) });
    },
  };
}

import { listIn } from '../../../../shared/checks/listIn.ts';
import { endRecord } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { editorSlice } from '../editor/editorSlice.ts';
import { agendaSlice } from './agendaSlice.ts';

const { action } = agendaSlice;

/** Fetches the user's scheduled calls, and cancels them. */
export function createAgenda(
  widgets: Pick<Widgets, 'keptWork' | 'restClient' | 'widgetsStore' | 'createLogger'>,
) {
  const {
    restClient,
    widgetsStore: { dispatch },
    createLogger,
  } = widgets;
  const logger = createLogger('Scheduling');
  let latest = new AbortController();

  return {
    async requestAgenda(): Promise<void> {
      latest.abort();
      latest = new AbortController();
      const { signal } = latest;
      dispatch(action('SCHEDULING/REQUEST_AGENDA'));
      const [config, calls] = await Promise.allSettled([
        restClient.call('GET /api/callControl-scheduling/get/config', { signal }),
        restClient.call('GET /api/callControl-scheduling', { signal }).then(listIn),
      ]);
      if (signal.aborted) return;
      const fail = (what: string, error: unknown) => {
        logger.error(`Failed to fetch scheduling ${what}: `, error);
        dispatch(action('SCHEDULING/RESPONSE_AGENDA', { calls: [], error }));
      };
      if (config.status === 'rejected') return fail('config', config.reason);
      dispatch(editorSlice.action('SCHEDULING/RESPONSE_CONFIG', { config: config.value.scheduling }));
      if (calls.status === 'rejected') return fail('calls', calls.reason);
      dispatch(action('SCHEDULING/RESPONSE_AGENDA', { calls: calls.value }));
    },

    /** Rejects when the call still stands. */
    async requestRemoveCall(callID: string): Promise<void> {
      const remove = () => restClient.call('DELETE /api/callControl-scheduling/:callID', { callID });
      await endRecord(widgets, `call ${callID}`, remove);
      dispatch(action('SCHEDULING/RESPONSE_REMOVE_CALL', { callID }));
    },
  };
}

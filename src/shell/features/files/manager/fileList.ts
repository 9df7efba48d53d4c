import type { FileRecord } from '../../../../protocol/files.ts';
import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { classify, type View } from './rules.ts';

/** In ms: the server may still be busy with a drawing when its board closes. */
const AFTER_WHITEBOARD = 500;

export type Listed = readonly FileRecord[] | 'loading' | 'failed';

const classified = (file: FileRecord) => ({ ...file, metadata: { ...file.metadata, ...classify(file) } });

/** The stored files of one view. */
export function createFileList(
  { broadcasts, http, line, logger }: Pick<Shell, 'broadcasts' | 'http' | 'line' | 'logger'>,
  view: View,
) {
  const files = state<Listed>('loading');
  let asking: AbortController | undefined;

  async function refresh() {
    asking?.abort();
    const { signal } = (asking = new AbortController());
    try {
      const answer = (await http.call(`GET /api/files/${view}`, { signal })).filter((file) => file?._id);
      files.set(view === 'documents' ? answer.map(classified) : answer);
    } catch (error) {
      if (signal.aborted) return;
      logger.error(`### Could not get ${view}`, error);
      // A list that is there stays, and with it the place in it.
      if (files.get() === 'loading') files.set('failed');
    }
  }

  function reload() {
    if (files.get() === 'failed') files.set('loading');
    void refresh();
  }

  return {
    files,
    reload,
    /** Loads the list and keeps it fresh, until the returned function is called. */
    follow() {
      const life = new AbortController();
      let timer: ReturnType<typeof setTimeout> | undefined;
      const afterWhiteboard = () => {
        clearTimeout(timer);
        if (view === 'photos') timer = setTimeout(() => void refresh(), AFTER_WHITEBOARD);
      };
      broadcasts.on('WHITEBOARD:DIALOG:SUCCESS', afterWhiteboard, life);
      broadcasts.on('WHITEBOARD:DIALOG:REJECT', afterWhiteboard, life);
      broadcasts.on('whiteboard:saved', reload, life);
      line.onBack(reload, life);
      reload();
      return () => {
        life.abort();
        asking?.abort();
        clearTimeout(timer);
      };
    },
  };
}

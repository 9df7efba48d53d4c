/*
 * Keeps the last upload rules in `fileConfig` and passes them to the widgets app on two occasions:
 * a line event fetches them anew, a handshake takes the kept ones if there are some. Both go
 * through `tellWidgets`, which asks `getFileConfig` under `http.insist`. Callers that overlap
 * share the one promise in `fetching`.
 */
import type { FileConfig } from '../../protocol/files.ts';
import { refusePage } from '../../shared/parseAnswer.ts';
import { state, type Readable } from '../../shared/state.ts';
import type { App } from './app.ts';
import type { AppEvent } from './appEvents.ts';
import type { Auth } from './auth/auth.ts';
import type { RcMessenger } from './bridge/rcMessenger.ts';
import type { Logger } from './logger.ts';
import { isRefusal, type Http } from './server/http.ts';

/** The server's rules for uploads. */
export interface FileService {
  /** Null until the server has told them. */
  fileConfig: Readable<FileConfig | null>;
  getFileConfig(again?: boolean): Promise<FileConfig>;
}

interface Needs {
  http: Http;
  app: Pick<App, 'onEvent'>;
  auth: Pick<Auth, 'isLoggedInAsync'>;
  rcMessenger: Pick<RcMessenger, 'onReady' | 'send'>;
  logger: Pick<Logger, 'error'>;
}

/** The server may have new rules whenever the line to it was down. */
const NEW_LINE: AppEvent[] = ['ready', 'connect', 'reconnect'];

/** Keeps the server's upload rules, and the widgets app informed of them. */
export function createFileService({ http, app, auth, rcMessenger, logger }: Needs): FileService {
  const fileConfig = state<FileConfig | null>(null);
  let fetching: Promise<FileConfig> | null = null;

  async function fetchConfig(): Promise<FileConfig> {
    try {
      const data = refusePage(await http.call('GET /api/files/config'));
      fileConfig.set(data);
      return data;
    } catch (error) {
      // The original error must stay in `cause`, since `isFinal` below looks for a refusal there.
      throw new Error(`File-Service: Could not get file config. ${String(error)}`, { cause: error });
    } finally {
      // Cleared after a failure too, or later callers would be handed the same rejection again.
      fetching = null;
    }
  }

  async function getFileConfig(again = false): Promise<FileConfig> {
    // While a request runs, known rules are passed over, so the caller waits for the newer ones.
    const known = again || fetching ? null : fileConfig.get();
    return known ?? (fetching ??= fetchConfig());
  }

  async function tellWidgets(again: boolean) {
    try {
      if (!(await auth.isLoggedInAsync())) return;
      const rules = await http.insist(() => getFileConfig(again), {
        isDispensable: true,
        isFinal: (error) => error instanceof Error && isRefusal(error.cause),
        onRetry: logger.error,
      });
      rcMessenger.send('settings:file-config', { fileConfig: rules });
    } catch (error) {
      // Nobody waits for this function's promise, so an error that got past here would go
      // unhandled.
      logger.error(error);
    }
  }

  for (const event of NEW_LINE) app.onEvent(event, () => void tellWidgets(true));
  rcMessenger.onReady(() => void tellWidgets(false));

  return { fileConfig, getFileConfig };
}

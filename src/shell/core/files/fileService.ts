/*
 * Fetches the upload rules and the server's files, and hands files over to be saved on the device.
 * Rules are kept in `fileConfig`: line events fetch them anew, handshakes take the kept ones if
 * there are some, and `tellWidgets` sends them on. A download first checks that the device can
 * save, then gets the content under `whileDownloading`, which drives `isDownloading` and the
 * notice, and passes it to `saveFile`, whose code is loaded on demand.
 */
import type { FileConfig, FileRecord } from '../../../protocol/files.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { isRefusal } from '../../../shared/requests/RequestError.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { App } from '../app.ts';
import type { AppEvent } from '../appEvents.ts';
import type { Auth } from '../auth/auth.ts';
import type { RcMessenger } from '../bridge/rcMessenger.ts';
import type { Logger } from '../reports/logger.ts';
import { fetchFile, type Http } from '../server/http.ts';
import type { Storage } from '../storage/storage.ts';
import type { SavingNeeds } from './saveFile.ts';

/** The server's rules for uploads, and the way of its files onto the device. */
export interface FileService {
  /** Null until the server has told them. */
  fileConfig: Readable<FileConfig | null>;
  /**
   * With `again` the server is asked even if rules are known, unless a request is already under
   * way, which is then shared.
   */
  getFileConfig(again?: boolean): Promise<FileConfig>;
  info(id: string): Promise<FileRecord>;
  downloadToBlob(id: string): Promise<Blob>;
  /** Saves a stored file on the device, under its own name unless told. */
  download(id: string, name?: string, share?: boolean): Promise<void>;
  /** Saves what is at an address on the device. */
  downloadURL(url: string, name: string, share?: boolean): Promise<void>;
  isDownloading: Readable<boolean>;
  isMobileDownloadSupported(): boolean;
  isDownloadSupported(): boolean;
  /** The content of a file on the phone. */
  fileURLToBlob(address: string): Promise<Blob>;
}

/**
 * Extends `SavingNeeds` because `save` passes the whole object on to `saveFile`.
 */
interface Needs extends SavingNeeds {
  http: Http;
  app: Pick<App, 'onEvent' | 'state'>;
  auth: Pick<Auth, 'isLoggedInAsync'>;
  rcMessenger: Pick<RcMessenger, 'onReady' | 'send'>;
  logger: Pick<Logger, 'error'>;
  storage: Pick<Storage, 'data'>;
}

/** The server may have new rules whenever the line to it was down. Uploads need them before `line` is up. */
const NEW_LINE: AppEvent[] = ['ready', 'connect', 'reconnect'];

/**
 * Makes a handler for `catch` that always throws, so the type of the promise before it stays as it
 * was. The first error remains reachable as `cause`.
 */
const failWith = (text: string) => (cause: unknown) => {
  throw new Error(`File-Service: ${text} ${JSON.stringify(cause)}`, { cause });
};

/** Keeps the server's upload rules, and the widgets app informed of them. */
export function createFileService(needs: Needs): FileService {
  const { http, app, auth, host, rcMessenger, logger, storage, toast } = needs;
  const isDownloading = state(false);
  const fileConfig = state<FileConfig | null>(null);
  // Set while a request for the rules runs, and null otherwise.
  let fetching: Promise<FileConfig> | null = null;

  async function fetchConfig(): Promise<FileConfig> {
    try {
      const data = await http.call('GET /api/files/config');
      fileConfig.set(data);
      return data;
    } catch (error) {
      // `isFinal` below reads `cause`, so the original error has to be kept there.
      throw new Error(`File-Service: Could not get file config. ${String(error)}`, { cause: error });
    } finally {
      // Also after a failure: a rejected promise left here would be the answer to all later calls.
      fetching = null;
    }
  }

  async function getFileConfig(again = false): Promise<FileConfig> {
    // With rules known and no request running, a plain call returns them at once. During a request
    // it waits for the new ones instead.
    const known = again || fetching ? null : fileConfig.get();
    return known ?? (fetching ??= fetchConfig());
  }

  async function tellWidgets(again: boolean) {
    try {
      if (!(await auth.isLoggedInAsync())) return;
      // Each try calls `getFileConfig` anew. A failed one has cleared `fetching` by then, so a
      // real request goes out.
      const rules = await http.insist(() => getFileConfig(again), {
        isDispensable: true,
        // The error that arrives here is the wrapper from `fetchConfig`; whether the server
        // refused shows in its cause.
        isFinal: (error) => error instanceof Error && isRefusal(error.cause),
        onRetry: logger.error,
      });
      rcMessenger.send('settings:file-config', { fileConfig: rules });
    } catch (error) {
      logger.error(error);
    }
  }

  for (const event of NEW_LINE) app.onEvent(event, () => void tellWidgets(true));
  rcMessenger.onReady(() => void tellWidgets(false));

  const info = (id: string) =>
    http.call('GET /api/files/info/:id', { id }).catch(failWith('Could not get file info.'));

  // `transfer` has to return a promise and not throw directly, since the notice and the flag are
  // reset in that promise's `finally`.
  function whileDownloading<Result>(transfer: () => Promise<Result>) {
    isDownloading.set(true);
    const hideNotice = toast.show({ text: 'general.label.downloading', delay: 0 });
    return transfer().finally(() => {
      hideNotice();
      isDownloading.set(false);
    });
  }

  const notDownloaded = failWith('Could not download file from server.');

  const downloadToBlob = (id: string) =>
    whileDownloading(() => http.call('GET /api/files/get/:id', { id, isFile: true }).catch(notDownloaded));

  const isMobileDownloadSupported = () => Boolean(host.files && host.shareFile);

  // A phone needs both host functions; a browser needs links with `download` and object URLs.
  const isDownloadSupported = () =>
    isMobileDownloadSupported() || ('download' in document.createElement('a') && 'createObjectURL' in URL);

  // Comes before any request, so a device that cannot save loads nothing in vain.
  function assertSupported() {
    if (!isDownloadSupported()) throw new Error('File-Service: Download not supported.');
  }

  async function save(content: Blob, name: string, share = false) {
    const { saveFile } = await loadCode(() => import('./saveFile.ts'));
    await saveFile(content, name, share, needs);
  }

  return {
    fileConfig,
    getFileConfig,
    info,
    downloadToBlob,
    async download(id, name, share) {
      assertSupported();
      // An empty name counts as none and is looked up too.
      const filename = name || (await info(id)).filename;
      await save(await downloadToBlob(id), filename, share);
    },
    async downloadURL(url, name, share) {
      assertSupported();
      if (!url || !name) throw new Error(`File-Service: Missing parameters. URL: ${url}, Name: ${name}`);
      // Here saving falls under the notice as well, while `download` saves after it is gone.
      // `notDownloaded` covers the fetch alone, so an error in saving keeps its own text.
      await whileDownloading(async () =>
        save(await fetchFile(url, storage).catch(notDownloaded), name, share),
      );
    },
    isDownloading,
    isMobileDownloadSupported,
    isDownloadSupported,
    async fileURLToBlob(address) {
      if (!host.files) throw new Error('File-Service: Mobile download not supported.');
      // Logged here and thrown on, so the caller still has to deal with it.
      return host.files.read(address).catch((error: unknown) => {
        logger.error(error);
        throw error;
      });
    },
  };
}

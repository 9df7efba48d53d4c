import type { FileConfig } from '../../../../protocol/files.ts';
import { events } from '../../../../shared/events.ts';
import { UnknownOutcome } from '../../../../shared/requests/deliver.ts';
import { dataOf, isAnswer } from '../../../../shared/requests/RequestError.ts';
import { state } from '../../../../shared/state.ts';
import { createQueue } from '../../../../ui/files/queue.ts';
import type { SignInShell } from '../../../core/shell.ts';
import { acceptedTypes, refusalOf } from './rules.ts';
import { createUploader, type UploadAddress } from './uploader.ts';

const SIDE_BY_SIDE = 2;

export interface AreaSettings {
  /** Categories of the server's upload rules. */
  acceptedFiles: readonly string[];
  maxFiles: number;
  url: UploadAddress;
  /** Fields that go with every file. */
  params?: Record<string, string>;
}

interface Upload {
  id: number;
  file: File;
  url: UploadAddress;
  percent: number;
  /** Takes it back, as long as it hasn't left as a whole. */
  stop(): void;
  /** Sends it again, when no answer came. */
  retry?(): void;
}

/** The files that are on their way from upload areas. They go on when an area closes, and are there when it opens again. */
export function createAreaUploads({ life, logger, own, texts }: SignInShell) {
  const { upload, untilSent, tell, tellRefusal } = own(createUploader);
  const uploads = state<readonly Upload[]>([]);
  const arrivals = events<{ stored: void }>();
  const inTurn = createQueue(SIDE_BY_SIDE);
  let latest = 0;

  const forget = (id: number) => uploads.set(uploads.get().filter((entry) => entry.id !== id));

  async function send(file: File, { url, params }: AreaSettings, stopped: AbortController) {
    const id = ++latest;
    const signal = AbortSignal.any([life, stopped.signal]);
    const stop = () => {
      stopped.abort();
      forget(id);
      tell({ text: 'dialog.filemanager.upload.stop' }, file);
    };
    const onProgress = (percent: number) =>
      uploads.set(uploads.get().map((entry) => (entry.id === id ? { ...entry, percent } : entry)));
    uploads.set([...uploads.get(), { id, file, url, percent: 0, stop }]);
    try {
      await untilSent(() =>
        inTurn(async () => {
          signal.throwIfAborted();
          await upload(file, { url, params, onProgress, signal });
        }),
      );
    } finally {
      forget(id);
    }
  }

  /** It stays in the area until its person sends it again or takes it back. */
  function offerAgain(file: File, settings: AreaSettings, rules: FileConfig) {
    const id = ++latest;
    const stop = () => forget(id);
    const retry = () => {
      stop();
      void add(file, settings, rules);
    };
    uploads.set([...uploads.get(), { id, file, url: settings.url, percent: 0, stop, retry }]);
  }

  /** The person is told how it fares. */
  async function add(file: File, settings: AreaSettings, rules: FileConfig): Promise<void> {
    const { acceptedFiles, maxFiles, url } = settings;
    const fail = (reason: unknown) => {
      logger.error('Dropzone:', file.name, reason);
      if (!tellRefusal(reason, file, rules, acceptedTypes(rules, acceptedFiles) ?? [])) {
        const text =
          reason instanceof UnknownOutcome
            ? `${file.name}: ${texts.t('general.label.error.unanswered')}`
            : texts.t('general.label.dropzone.error', { file: file.name });
        tell({ text, type: 'error' }, file);
      }
    };

    const refusal = refusalOf(file, rules, acceptedFiles);
    const isFull = uploads.get().filter((entry) => entry.url === url && !entry.retry).length >= maxFiles;
    if (refusal || isFull) return fail(refusal ?? 'There are too many files.');
    const stopped = new AbortController();
    try {
      await send(file, settings, stopped);
    } catch (error) {
      if (stopped.signal.aborted) return;
      if (!isAnswer(error)) offerAgain(file, settings, rules);
      return fail(dataOf(error) || error);
    }
    arrivals.send('stored');
    tell({ text: texts.t('general.label.dropzone.success', { file: file.name }), type: 'success' }, file);
  }

  return {
    uploads,
    /** Tells of each file that the server has taken. */
    onStored: (act: () => void) => arrivals.on('stored', act),
    add,
  };
}

import { state } from '../../../../shared/state.ts';
import { lazyPart, loadPart } from '../../../../ui/lazyPart.tsx';
import type { Shell } from '../../../core/shell.ts';
import { createRecordingUploadService, percentOf } from '../../recordings/recordingUploadService.ts';
import { createRecordService, type LocalRecording } from '../../recordings/recordService.ts';
import { deleteLocalRecording } from './deletion.ts';

const RecordingPreview = lazyPart(() => import('./RecordingPreview.tsx'));

type Needs = Pick<Shell, 'broadcasts' | 'dialogs' | 'logger' | 'service' | 'texts' | 'toast'>;

/** The recordings of one open view, and what is done with them. One at a time is opened or saved. */
export function createLocalList(needs: Needs) {
  const { dialogs, logger, service, toast } = needs;
  const recordService = service(createRecordService);
  const { uploads, getUploadStart } = service(createRecordingUploadService);
  const localRecordings = state<LocalRecording[] | 'loading' | 'failed'>('loading');
  /** How much of each the server had when they were listed, in percent. */
  const uploaded = state<Record<string, number>>({});
  const opening = state<{ id: string; life: AbortController } | undefined>(undefined);
  let listing = new AbortController();

  async function reload() {
    listing.abort();
    const { signal } = (listing = new AbortController());
    const found = await recordService.getAllLocalRecordings().catch((error: unknown) => {
      logger.error('File-Manager: Unable to load local recordings.', error);
    });
    if (signal.aborted) return;
    localRecordings.set(found?.toSorted((a, b) => Number(b.created) - Number(a.created)) ?? 'failed');
    for (const { id, chunkLength, isRunning } of found ?? []) {
      if (isRunning) recordService.isWhole(id, signal).then(reload, () => {});
      getUploadStart(id, signal).then(
        (index) => uploaded.set({ ...uploaded.get(), [id]: percentOf(index, chunkLength) }),
        (error: unknown) => signal.aborted || logger.error(error),
      );
    }
  }

  function cancelOpening() {
    opening.get()?.life.abort();
    opening.set(undefined);
  }

  /** Asked again for the recording that it works on, it gives up. */
  async function open(id: string, work: (signal: AbortSignal) => Promise<void>) {
    const isCancel = opening.get()?.id === id;
    cancelOpening();
    if (isCancel) return;
    const life = new AbortController();
    opening.set({ id, life });
    await work(life.signal).catch((error: unknown) => {
      if (life.signal.aborted) return;
      logger.error('File-Manager: Could not load local recording file.', error);
      toast.show({ text: 'dialog.filemanager.localrecording.error.unreadable', type: 'error' });
    });
    if (!life.signal.aborted) opening.set(undefined);
  }

  return {
    localRecordings,
    uploaded,
    opening,
    reload,
    /** Lists them now and whenever an upload has ended, until the returned function is called. */
    follow() {
      let running = uploads.get().size;
      const forget = uploads.watch(() => {
        if (uploads.get().size < running) void reload();
        running = uploads.get().size;
      });
      void reload();
      return () => {
        forget();
        listing.abort();
        cancelOpening();
      };
    },
    async showLocalVideo(recording: LocalRecording) {
      if (uploads.get().size > 0) return;
      await open(recording.id, async (signal) => {
        const [file, Preview] = await Promise.all([
          recordService.getRecordingData(recording, signal),
          loadPart(RecordingPreview),
        ]);
        signal.throwIfAborted();
        const { id: localFileId, name: filename, isRunning } = recording;
        const locals = { file, filename, localFileId, isRunning };
        dialogs.show(Preview, locals, { fullscreen: true, multiple: true }).then(reload, reload);
      });
    },
    downloadRecording: ({ id }: LocalRecording) => open(id, (signal) => recordService.download(id, signal)),
    uploadRecording: recordService.decryptAndPersistRecordingInServer,
    stopUpload({ id }: LocalRecording) {
      recordService.stopUpload(id).catch(logger.error);
      toast.show({ text: 'dialog.filemanager.upload.stop', type: 'info' });
    },
    async deleteLocalRecording({ id, name }: LocalRecording) {
      if (await deleteLocalRecording(needs, id, name)) await reload();
    },
  };
}

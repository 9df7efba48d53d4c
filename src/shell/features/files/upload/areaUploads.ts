import type { FileConfig } from '../../../../protocol/files.ts';
import { dataOf } from '../../../../shared/requests/RequestError.ts';
import { state } from '../../../../shared/state.ts';
import { createQueue } from '../../../../ui/files/queue.ts';
import type { Shell } from '../../../core/shell.ts';
import { acceptedTypes, refusalOf } from './rules.ts';
import { createUploader, type UploadAddress } from './uploader.ts';

const SIDE_BY_SIDE = 2;
const TOO_MANY_FILES = 'TOO_MANY_FILES';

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
  percent: number;
}

/** The files that are on their way from one upload area. They go on when it closes, and each is told. */
export function createAreaUploads({ logger, ofSignIn, texts }: Pick<Shell, 'logger' | 'ofSignIn' | 'texts'>) {
  const { upload, untilSent, tell, tellRefusal } = ofSignIn().own(createUploader);
  const uploads = state<readonly Upload[]>([]);
  const inTurn = createQueue(SIDE_BY_SIDE);
  let latest = 0;

  async function send(file: File, { url, params }: AreaSettings) {
    const id = ++latest;
    const onProgress = (percent: number) =>
      uploads.set(uploads.get().map((entry) => (entry.id === id ? { ...entry, percent } : entry)));
    uploads.set([...uploads.get(), { id, file, percent: 0 }]);
    try {
      await untilSent(() => inTurn(() => upload(file, { url, params, onProgress })));
    } finally {
      uploads.set(uploads.get().filter((entry) => entry.id !== id));
    }
  }

  return {
    uploads,
    /** True when the server has the file; else the person is told why not. */
    async add(file: File, settings: AreaSettings, rules: FileConfig): Promise<boolean> {
      const { acceptedFiles, maxFiles } = settings;
      const fail = (reason: unknown) => {
        logger.error('Dropzone:', file.name, reason);
        if (!tellRefusal(reason, file, rules, acceptedTypes(rules, acceptedFiles) ?? [])) {
          const text =
            reason === TOO_MANY_FILES
              ? texts.t('directive.dropzone.error.tooManyFiles', { filename: file.name, num: maxFiles })
              : texts.t('general.label.dropzone.error', { file: file.name });
          tell({ text, type: 'error' });
        }
        return false;
      };

      const refusal = refusalOf(file, rules, acceptedFiles);
      if (refusal || uploads.get().length >= maxFiles) return fail(refusal ?? TOO_MANY_FILES);
      try {
        await send(file, settings);
      } catch (error) {
        return fail(dataOf(error) || error);
      }
      tell({ text: texts.t('general.label.dropzone.success', { file: file.name }), type: 'success' });
      return true;
    },
  };
}

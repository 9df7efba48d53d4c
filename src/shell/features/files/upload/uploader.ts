import type { FileConfig } from '../../../../protocol/files.ts';
import { inLines, REFUSAL_TIME, type FileNotice } from '../../../../shared/inLines.ts';
import { limitOf } from '../../../../shared/rules/uploadRules.ts';
import { askBeforeReload } from '../../../core/askBeforeReload.ts';
import type { ToastRequest } from '../../../core/overlays/toast.ts';
import type { HttpOptions } from '../../../core/server/http.ts';
import type { SignInShell } from '../../../core/shell.ts';
import type { Chosen } from './rules.ts';
import { createSendOnce } from './sendOnce.ts';

export type UploadAddress = '/api/files' | '/api/cadModels';

interface Sending extends Partial<Pick<HttpOptions, 'headers' | 'onProgress' | 'signal'>> {
  url: UploadAddress;
  /** Further fields of the form. */
  params?: Record<string, string>;
}

/** In ms. */
const USUAL_TIME = 3000;

/** Sends files, and says how they fared. */
export function createUploader(
  shell: Pick<
    SignInShell,
    'auth' | 'fileService' | 'http' | 'life' | 'line' | 'platform' | 'texts' | 'toast'
  >,
) {
  const { http, life, platform, texts, toast } = shell;
  const sendOnce = createSendOnce(shell);
  /** The failures that the toast shows. */
  let failures: FileNotice[] = [];
  /** The latest success, to be shown after them. */
  let success: ToastRequest | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  let onTheirWay = 0;
  askBeforeReload(platform, () => onTheirWay > 0, life);

  /** Files that are sent, or wait for it, would be gone with the page. */
  async function untilSent(sending: () => Promise<void>): Promise<void> {
    onTheirWay++;
    await sending().finally(() => onTheirWay--);
  }

  function showFailures({ delay = USUAL_TIME, ...latest }: ToastRequest) {
    const lines = inLines(failures, delay);
    toast.show({ ...latest, ...lines });
    clearTimeout(timer);
    timer = setTimeout(() => {
      failures = [];
      if (success) toast.show(success);
      success = undefined;
    }, lines.delay);
  }

  /** There is one toast at a time, and failures keep it. */
  function tell(notice: ToastRequest, { name }: Chosen) {
    if (notice.type === 'error') {
      failures.push({ text: notice.text, name });
      showFailures(notice);
    } else if (failures.length === 0) toast.show(notice);
    else if (notice.type === 'success') success = notice;
  }

  function wordsFor(reason: unknown, file: Chosen, rules: FileConfig, types: string[]) {
    const limit = `${limitOf(rules, file)} MB`;
    const filename = file.name;
    if (reason === 'FILE_IS_INFECTED')
      return texts.t('directive.dropzone.error.fileIsInfected', { filename });
    if (reason === 'INVALID_FILE_TYPE') {
      const values = { filename, filetype: file.type, maxfilesize: limit, mimetypes: `${types.join(',')},` };
      return texts.t('directive.dropzone.error.invalidFileType', values);
    }
    if (reason !== 'FILE_SIZE_EXCEEDED') return undefined;
    if (file.size === 0) return texts.t('directive.dropzone.error.fileIsEmpty', { filename });
    return texts.t('directive.dropzone.error.fileSizeTooLarge', { filename, maxsize: limit });
  }

  return {
    async upload(file: File, { url, params = {}, onProgress = () => {}, headers, signal = life }: Sending) {
      const body = new FormData();
      body.append('file', file);
      for (const [name, value] of Object.entries(params)) body.append(name, value);
      const send = () => http.call(`POST ${url}`, { body, onProgress, headers, signal });
      await untilSent(() => sendOnce(file, params, send, signal));
    },
    untilSent,
    tell,
    /** Says why a file was refused; false for a reason that is none of the known refusals. */
    tellRefusal(reason: unknown, file: Chosen, rules: FileConfig, acceptedTypes: string[]): boolean {
      const text = wordsFor(reason, file, rules, acceptedTypes);
      if (text) tell({ text, type: 'error', delay: REFUSAL_TIME }, file);
      return text !== undefined;
    },
  };
}

import {
  LONGEST_MESSAGE,
  MOST_ATTACHMENTS,
  type ChatReference,
  type MessageRecord,
} from '../../../../protocol/chat.ts';
import type { FileConfig } from '../../../../protocol/files.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { isValidFileSize, limitOf, mimeTypeOf } from '../../../../shared/rules/uploadRules.ts';
import { state } from '../../../../shared/state.ts';
import { HttpError } from '../../../core/server/http.ts';
import type { Shell } from '../../../core/shell.ts';
import { createChatService } from '../chatService.ts';
import { upload } from '../upload.ts';
import { createVoiceNote } from './voiceNote.ts';

interface Written {
  text: string;
  files: readonly File[];
  isDropZoneVisible: boolean;
}

export type Draft = ReturnType<typeof createDraft>;

type Needs = Pick<
  Shell,
  | 'app'
  | 'auth'
  | 'broadcasts'
  | 'fileService'
  | 'host'
  | 'http'
  | 'logger'
  | 'platform'
  | 'service'
  | 'texts'
  | 'toast'
>;

const EMPTY: Written = { text: '', files: [], isDropZoneVisible: false };
const CATEGORIES = ['images', 'videos', 'documents'];
const REFUSAL_TIME = 6000;

/** The rest of the bar stands for the server's work. */
const UPLOAD_SHARE = 0.9;

export const isTooLong = (text: string) => text.length > LONGEST_MESSAGE;

export const isSendEnabled = ({ text, files }: Written) =>
  !isTooLong(text) && (text.trim() !== '' || files.length > 0);

export const acceptedTypes = (rules: FileConfig | null) =>
  CATEGORIES.map((name) => rules?.[name]).flatMap((category) =>
    typeof category === 'object' ? category.mimeTypes : [],
  );

/** The message that is being written. `onSent` hears of each one that leaves; of a text, with the message. */
export function createDraft(needs: Needs, chat: ChatReference, onSent: (message?: MessageRecord) => void) {
  const { app, auth, broadcasts, fileService, host, http, logger, platform, service, texts, toast } = needs;
  const { sendChatMessage } = service(createChatService);
  const written = state(EMPTY);
  const progress = state(0);

  const change = (changes: Partial<Written>) => written.set({ ...written.get(), ...changes });

  function fail(error: unknown) {
    logger.error('Chat:', error);
    const { detail } = fieldsOf(error instanceof HttpError && error.data);
    const text = texts.t('general.label.error') + (typeof detail === 'string' ? ` (${detail})` : '');
    toast.show({ text, type: 'error' });
  }

  function refusalOf(file: File, rules: FileConfig | null, held: number): string | undefined {
    const { name: filename } = file;
    const type = mimeTypeOf(file) ?? '';
    if (held >= MOST_ATTACHMENTS)
      return texts.t('directive.chat.error.tooManyFiles', { num: MOST_ATTACHMENTS });
    if (!acceptedTypes(rules).includes(type))
      return texts.t('directive.dropzone.error.invalidFileType', { filename });
    if (isValidFileSize(rules, file)) return undefined;
    logger.error('File size is too large.');
    if (file.size === 0) return texts.t('directive.dropzone.error.fileIsEmpty', { filename });
    const maxsize = `${limitOf(rules, file)} MB`;
    return texts.t('directive.dropzone.error.fileSizeTooLarge', { filename, maxsize });
  }

  async function uploadFiles({ text, files }: Written) {
    progress.set(1);
    try {
      await upload(http, { chat, files, textContent: text }, (percent) =>
        progress.set(UPLOAD_SHARE * percent),
      );
    } catch (error) {
      fail(error);
      const since = written.get();
      written.set({
        text: [text, since.text].filter(Boolean).join('\n'),
        files: [...files, ...since.files],
        isDropZoneVisible: true,
      });
    } finally {
      progress.set(0);
    }
  }

  /** A text that is too long to go with it stays where it is. */
  function sendFile(file: File, type: 'image' | 'voice') {
    const { text } = written.get();
    sendChatMessage({ chat, type, files: [file], textContent: isTooLong(text) ? '' : text.trim() });
    if (!isTooLong(text)) change({ text: '' });
    onSent();
  }

  async function photograph(takePhoto: NonNullable<Shell['host']['takePhoto']>) {
    app.state.inIntent = true;
    try {
      return await takePhoto({ allowEdit: !platform.androidApp });
    } finally {
      app.state.inIntent = false;
      if (platform.iOSApp) app.keepAlive();
    }
  }

  return {
    written,
    /** Of an upload from the drop zone, from 0 to 100. */
    progress,
    voice: createVoiceNote(needs, (recording) => sendFile(recording, 'voice')),
    write: (text: string) => change({ text }),
    showDropZone() {
      change({ isDropZoneVisible: true });
      fileService.getFileConfig().catch(fail);
    },
    hideDropZone: () => change({ isDropZoneVisible: false, files: [] }),
    attach(chosen: readonly File[]) {
      for (const file of chosen) {
        const { files } = written.get();
        const text = refusalOf(file, fileService.fileConfig.get(), files.length);
        if (text) toast.show({ text, type: 'error', delay: REFUSAL_TIME });
        else change({ files: [...files, file] });
      }
    },
    detach: (file: File) => change({ files: written.get().files.filter((one) => one !== file) }),
    send() {
      const message = written.get();
      if (!isSendEnabled(message)) return;
      written.set(EMPTY);
      if (message.files.length > 0) {
        void uploadFiles(message);
        return onSent();
      }
      onSent(sendChatMessage({ chat, textContent: message.text.trim() }));
      broadcasts.send('chat:message:update');
    },
    async sendPhoto() {
      if (!host.takePhoto) return;
      try {
        const content = await fileService.fileURLToBlob(await photograph(host.takePhoto));
        const name = `image-${Date.now()}-${auth.getCurrentUser()._id}.jpeg`;
        sendFile(new File([content], name, { type: content.type || 'image/jpeg' }), 'image');
      } catch (error) {
        if (error !== 'No Image Selected') fail(error);
      }
    },
  };
}

import { LONGEST_MESSAGE, MOST_ATTACHMENTS, type MessageRecord } from '../../../../protocol/chat.ts';
import type { FileConfig } from '../../../../protocol/files.ts';
import { inLines, REFUSAL_TIME, type FileNotice } from '../../../../shared/inLines.ts';
import { isValidFileSize, limitOf, mimeTypeOf } from '../../../../shared/rules/uploadRules.ts';
import { fileOf } from '../../../core/files/fileOf.ts';
import type { Shell } from '../../../core/shell.ts';
import { createOutbox } from '../outbox.ts';
import type { Chat } from '../rules.ts';
import { createDrafts, EMPTY, type Written } from './drafts.ts';
import { createVoiceNote } from './voiceNote.ts';

export type ChatDraft = ReturnType<typeof createChatDraft>;

type Needs = Pick<
  Shell,
  | 'app'
  | 'auth'
  | 'broadcasts'
  | 'fileService'
  | 'host'
  | 'logger'
  | 'ofSignIn'
  | 'platform'
  | 'service'
  | 'texts'
  | 'toast'
>;

const CATEGORIES = ['images', 'videos', 'documents'];

export const isTooLong = (text: string) => text.length > LONGEST_MESSAGE;

export const isSendEnabled = ({ text, files }: Written) =>
  !isTooLong(text) && (text.trim() !== '' || files.length > 0);

export const acceptedTypes = (rules: FileConfig | null) =>
  CATEGORIES.map((name) => rules?.[name]).flatMap((category) =>
    typeof category === 'object' ? category.mimeTypes : [],
  );

/** The message that is being written. `onSent` hears of each one that leaves. */
export function createChatDraft(needs: Needs, chat: Chat, onSent: (message: MessageRecord) => void) {
  const { app, auth, broadcasts, fileService, host, logger, platform, service, texts, toast } = needs;
  const outbox = service(createOutbox);
  const drafts = service(createDrafts);
  const written = drafts.of(chat._id);
  const { life } = needs.ofSignIn();

  const change = (changes: Partial<Written>) => written.set({ ...written.get(), ...changes });

  function fail(error: unknown) {
    logger.error('Chat:', error);
    toast.show({ text: 'general.label.error', type: 'error' });
  }

  function refusalOf(file: File, rules: FileConfig, held: number): string | undefined {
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

  /** A text that is too long to go with it stays where it is. */
  function sendFile(file: File, type: 'image' | 'voice') {
    // The chat may have closed while the phone's camera was open.
    if (life.aborted) return;
    const { text } = written.get();
    const textContent = isTooLong(text) ? '' : text.trim();
    if (!isTooLong(text)) change({ text: '' });
    onSent(outbox.sendChatMessage({ chat, type, files: [file], textContent }));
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

  const voice = createVoiceNote(needs, (recording) => sendFile(recording, 'voice'));

  return {
    written,
    voice,
    /** The chat leaves, by itself or for a call, while somebody speaks: what they have said waits in it to be sent. */
    keepVoice: () =>
      voice.finish(
        (recording) => life.aborted || drafts.giveBack(chat._id, { text: '', files: [recording] }),
      ),
    write: (text: string) => change({ text }),
    showDropZone() {
      change({ isDropZoneVisible: true });
      fileService.getFileConfig().catch(fail);
    },
    hideDropZone: () => change({ isDropZoneVisible: false }),
    async attach(chosen: readonly File[]) {
      // On each new line the server is asked for them again, and what is chosen just then can't wait for that.
      const rules = fileService.fileConfig.get() ?? (await fileService.getFileConfig().catch(fail));
      if (!rules) return;
      const refusals: FileNotice[] = [];
      for (const file of chosen) {
        const { files } = written.get();
        const text = refusalOf(file, rules, files.length);
        if (text) refusals.push({ text, name: file.name });
        else change({ files: [...files, file] });
      }
      if (refusals.length > 0) toast.show({ ...inLines(refusals, REFUSAL_TIME), type: 'error' });
    },
    detach: (file: File) => change({ files: written.get().files.filter((one) => one !== file) }),
    send() {
      const { text, files } = written.get();
      if (!isSendEnabled(written.get())) return;
      written.set(EMPTY);
      const textContent = text.trim();
      // No other sound can be attached.
      const type = files.length === 1 && files[0]?.type.startsWith('audio/') ? 'voice' : undefined;
      onSent(outbox.sendChatMessage({ chat, type, textContent, ...(files.length > 0 && { files }) }));
      broadcasts.send('chat:message:update');
    },
    async sendPhoto() {
      if (!host.takePhoto) return;
      try {
        const content = await fileService.fileURLToBlob(await photograph(host.takePhoto));
        const name = `image-${Date.now()}-${auth.getCurrentUser()._id}.jpeg`;
        const picture = content.slice(0, content.size, content.type || 'image/jpeg');
        sendFile(fileOf(picture, name), 'image');
      } catch (error) {
        if (error !== 'No Image Selected') fail(error);
      }
    },
  };
}

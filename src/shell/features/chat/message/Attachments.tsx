import type { Attachment, MessageRecord } from '../../../../protocol/chat.ts';
import { ChosenFile } from '../../../../ui/files/ChosenFile.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import { AudioPlayer } from '../voice/AudioPlayer.tsx';
import { attachmentAddress, fileIdOf, kindOf } from './rules.ts';

const PreviewDialog = lazyPart(() => import('./PreviewDialog.tsx'));

export function Attachments({ chat, message }: { chat: string; message: MessageRecord }) {
  const { dialogs } = useShell();
  const { whilePaused } = useService(createChatActions);
  const { server } = useKit();
  const t = useTexts();
  const { _id = '', attachments } = message;
  if (!Array.isArray(attachments)) return null;

  function openAttachmentDetail(attachment: Attachment) {
    const preview = dialogs.show(
      PreviewDialog,
      { attachment, chat, message: _id },
      { fullscreen: true, multiple: true },
    );
    whilePaused(preview).catch(() => {});
  }

  return attachments.filter(Boolean).map((attachment, place) => {
    const kind = kindOf(attachment);
    const file = fileIdOf(attachment);
    if (kind === 'sound') return <AudioPlayer key={place} id={chat} message={_id} file={file} />;

    const name = attachment.filename ?? attachment.name ?? t('directive.chat.attachment');
    // A video is no picture of itself.
    const picture = attachment.thumbnail ?? (kind === 'image' ? file : '');
    const isSeen = kind === 'image' || kind === 'video';
    return (
      <button
        key={place}
        type="button"
        className={isSeen ? 'chat-picture' : 'chat-document'}
        aria-label={name}
        onClick={() => openAttachmentDetail(attachment)}
      >
        <Icon
          name={isSeen ? (kind === 'image' ? 'image' : 'play_circle') : 'description'}
          size={40}
          className={`is-${kind}`}
        />
        {isSeen && picture && (
          <img src={attachmentAddress(server, { id: chat, message: _id, file: picture })} alt="" />
        )}
        {(!isSeen || !picture) && <span>{name}</span>}
      </button>
    );
  });
}

/** The files of a message that the server doesn't have yet. */
export const FilesOnTheWay = ({ files }: { files: readonly File[] }) =>
  files.map((file, place) => {
    const kind = kindOf({ file: '', contentType: file.type });
    return (
      <div key={place} className={kind === 'image' ? 'chat-picture' : 'chat-document'} title={file.name}>
        {kind === 'sound' ? <Icon name="mic" size={40} /> : <ChosenFile file={file} />}
        {kind !== 'image' && kind !== 'sound' && <span>{file.name}</span>}
      </div>
    );
  });

import { useState } from 'react';

import type { Attachment } from '../../../../protocol/chat.ts';
import { isGone } from '../../../../shared/requests/RequestError.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { pauseWhenCovered } from '../../../../ui/dialogs/leaveDialog.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { ImageViewer } from '../../../../ui/viewer/ImageViewer.tsx';
import { ownPdfPage } from '../../../../ui/viewer/pdfFrame.ts';
import { PdfViewer } from '../../../../ui/viewer/PdfViewer.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { pauseSound } from '../voice/player.ts';
import { attachmentAddress, fileIdOf, kindOf } from './rules.ts';

import '../../../../ui/viewer/mediaViewer.css';

interface Previewed {
  attachment: Attachment;
  chat: string;
  message: string;
}

export default function PreviewDialog({
  locals: { attachment, chat, message },
  close,
}: DialogProps<Previewed>) {
  const { fileService, logger, platform, toast } = useShell();
  const { server } = useKit();
  const t = useTexts();
  const isDownloading = useValue(fileService.isDownloading);
  const [hasFailed, setFailed] = useState(false);
  const file = fileIdOf(attachment);
  const kind = kindOf(attachment);
  const src = attachmentAddress(server, { id: chat, message, file });
  const name = attachment.filename ?? attachment.name ?? t('directive.chat.attachment');
  const mayDownload = file !== '' && fileService.isDownloadSupported();

  async function download() {
    try {
      const given = attachment.name ?? attachment.filename ?? (await fileService.info(file)).filename;
      await fileService.download(file, `${uuid()}.${given.split('.').at(-1)}`);
    } catch (error) {
      logger.error('Chat:', error);
      const text = isGone(error) ? 'dialog.filemanager.preview.error.gone' : 'general.label.error';
      toast.show({ text, type: 'error' });
    }
  }

  const downloading = { disabled: isDownloading, onClick: () => void download() };
  const downloadText = t('dialog.chat.preview.download');
  const contents = {
    image: <ImageViewer src={src} name={name} />,
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos come without any
    video: <video ref={pauseWhenCovered} src={src} controls autoPlay playsInline onPlay={pauseSound} />,
    pdf: <PdfViewer src={src} name={name} pageAddress={ownPdfPage(platform)} />,
    sound: undefined,
    file: undefined,
  };
  return (
    <DialogFrame
      title={name}
      className="chat-preview"
      tools={mayDownload && <IconButton icon="download" label={downloadText} {...downloading} />}
      onClose={close}
    >
      <div onError={() => setFailed(true)}>
        {hasFailed ? (
          <ListNotice
            icon="broken_image"
            text={t('dialog.chat.preview.failed')}
            onRetry={() => setFailed(false)}
          />
        ) : (
          (contents[kind] ??
          (mayDownload && (
            <DialogButton variant="contained" {...downloading}>
              {downloadText}
            </DialogButton>
          )))
        )}
      </div>
    </DialogFrame>
  );
}

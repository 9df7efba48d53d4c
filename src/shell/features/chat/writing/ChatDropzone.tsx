import { ChosenFile } from '../../../../ui/files/ChosenFile.tsx';
import { DropArea } from '../../../../ui/files/DropArea.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createOutbox } from '../outbox.ts';
import { acceptedTypes, type ChatDraft } from './draft.ts';

/** Collects the files that leave together with the text. */
export function ChatDropzone({ chat, draft }: { chat: string; draft: ChatDraft }) {
  const t = useTexts();
  const rules = useValue(useShell().fileService.fileConfig);
  const { files, isDropZoneVisible } = useValue(draft.written);
  const progress = useValue(useService(createOutbox).progress);

  if (!isDropZoneVisible && files.length === 0) {
    return (
      progress?.chat === chat && (
        <progress
          className="chat-upload"
          max={100}
          value={progress.percent}
          aria-label={t('directive.chat.sending')}
        />
      )
    );
  }
  return (
    <div className="chat-dropzone">
      {isDropZoneVisible && (
        <IconButton icon="expand_more" label={t('general.button.close')} onClick={draft.hideDropZone} />
      )}
      <ul>
        {files.map((file, place) => (
          <li key={place} title={file.name}>
            <ChosenFile file={file} />
            <small>{file.name}</small>
            <IconButton
              className="is-disc"
              icon="close"
              iconSize={20}
              label={`${t('general.button.delete')} ${file.name}`}
              onClick={() => draft.detach(file)}
            />
          </li>
        ))}
        {isDropZoneVisible && rules && (
          <li className="chat-dropzone-area">
            <DropArea mimeTypes={acceptedTypes(rules)} multiple onFiles={(files) => void draft.attach(files)}>
              <Icon name="file_upload" />
              {t('general.label.dropzone.placeholder')}
            </DropArea>
          </li>
        )}
      </ul>
    </div>
  );
}

import { memo } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { writeDottedDay } from '../../../../shared/dates.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { createFilemanagerService } from '../filemanagerService.ts';
import { MediaTile, Thumbnail } from '../MediaGrid.tsx';
import { isOwn } from '../rules.ts';
import { useFileActions } from '../useFileActions.ts';
import { classify } from './rules.ts';

interface EntryProps {
  file: FileRecord;
  /** What is deleted in the place of a thumbnail. */
  original?: FileRecord;
  reload(): void;
}

function usePreview({ file, reload }: EntryProps) {
  const { platform, service, toast } = useShell();
  return function showPreview() {
    if (platform.iOS && file.contentType === 'video/webm') {
      return void toast.show({ text: 'dialog.filemanager.videos.error.unsupported', type: 'info' });
    }
    service(createFilemanagerService).showPreview({ file, callReference: false }, true, reload);
  };
}

function EntryMenu({ file, original, reload, className }: EntryProps & { className?: string }) {
  const { platform } = useShell();
  const t = useTexts();
  const { sharing, using, removing } = useFileActions(file, 'list', {
    original,
    onShared: reload,
    onRemoved: (removal) => void removal.then(reload),
  });
  const share = { icon: 'share', text: t('dialog.filemanager.label.share'), actions: sharing };
  return (
    <ActionMenu
      className={className}
      // Voice glasses show the label, and a tile has no room for a name.
      label={t(platform.hmt1 ? 'general.label.more' : 'dialog.filemanager.label.menu', {
        filename: file.filename,
      })}
      actions={() => [...(sharing.length > 0 ? [share] : []), ...using, ...removing]}
    />
  );
}

export const FileTile = memo((props: EntryProps) => {
  const { file } = props;
  const t = useTexts();
  const own = isOwn(file, useShell().auth.getCurrentUser()._id);
  const warning = t('dialog.filemanager.label.formatWarning');
  return (
    <MediaTile
      name={file.filename}
      picture={<Thumbnail file={file} />}
      badges={[t(own ? 'dialog.filemanager.label.mine' : 'dialog.filemanager.label.sharedWithMe')]}
      onOpen={usePreview(props)}
    >
      {file.contentType?.includes('webm') && (
        <span className="file-manager-warning" title={warning}>
          <Icon name="alert:warning" size={18} label={warning} />
        </span>
      )}
      <EntryMenu {...props} className="is-disc" />
    </MediaTile>
  );
});

export const DocumentRow = memo((props: EntryProps) => {
  const { file } = props;
  const t = useTexts();
  const { icon, type } = classify(file);
  const day = writeDottedDay(new Date(file.uploadDate ?? ''));
  return (
    <li>
      <button type="button" onClick={usePreview(props)} vuzix-focus="true">
        <Icon name={`assets/icons/fileManagement/${icon}`} size={48} />
        <span>
          {file.filename}
          <small>
            <span>{`${t('dialog.filemanager.documents.label.type')} ${type}`}</span>{' '}
            {day && <span>{`${t('dialog.filemanager.documents.label.uploadDate')} ${day}`}</span>}
          </small>
        </span>
      </button>
      <EntryMenu {...props} />
    </li>
  );
});

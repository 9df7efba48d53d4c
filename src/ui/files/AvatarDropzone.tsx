import CircularProgress from '@mui/material/CircularProgress';
import { useState, type ReactNode } from 'react';

import type { FileRecord, MediaFile } from '../../protocol/files.ts';
import { getSupportedMimeTypes } from '../../shared/rules/uploadRules.ts';
import { Icon } from '../icons/Icon.tsx';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';
import { DropArea } from './DropArea.tsx';
import { fileAddress, toMediaFile } from './mediaFile.ts';
import { UploadChoice } from './UploadChoice.tsx';
import { useUploads, type UploadTarget } from './useUploads.ts';
import { ViewerModal } from './ViewerModal.tsx';

import './avatarDropzone.css';

/** Editors keep either the server's own record of the picture, or a `MediaFile`. */
type Avatar =
  | { rawFile: true; avatar?: FileRecord | null; onAdd(avatar: FileRecord): void }
  | { rawFile?: false; avatar?: MediaFile | null; onAdd(avatar: MediaFile): void };

interface Frame {
  /** In px; without a width it's as wide as its place. */
  width?: number;
  height: number;
}

interface AreaProps extends UploadTarget, Frame {
  /** The words under the symbol of the empty area, such as "SVG". */
  inputLabel?: string;
  /** Stands in place of the usual content of the empty area. */
  input?: ReactNode;
  /** Writes in the ring how far an upload has come. */
  showsPercent?: boolean;
}

interface PictureProps extends Frame {
  onRemove(): void;
  /** Lets people see the picture in full. */
  enableImageViewer?: boolean;
  /** Shows the file itself, where its thumbnail would be too coarse. */
  showsOriginal?: boolean;
  /** How the picture fills its box. */
  backgroundSize?: 'contain' | 'cover';
}

type AvatarDropzoneProps = Avatar & AreaProps & PictureProps;

/** Holds a single picture: a symbol, a preview. The editor keeps it. */
export function AvatarDropzone(props: AvatarDropzoneProps) {
  const { avatar } = props;
  return avatar ? <Picture {...props} avatar={avatar} /> : <EmptyArea {...props} />;
}

function EmptyArea(props: Avatar & AreaProps) {
  const { width, height, inputLabel, input, showsPercent, ...target } = props;
  const { uploadRules } = useKit();
  const { uploads, add, drop } = useUploads(target, (record, size) => {
    if (props.rawFile) props.onAdd(record);
    else props.onAdd(toMediaFile(record, size));
  });
  const running = uploads.find(({ id }) => !id);

  return (
    <div className="dropzone-avatar-placeholder" style={{ width, height }}>
      {running?.retry ? (
        <UploadChoice name={running.name} onRetry={running.retry} onDrop={() => drop(running.key)} />
      ) : running ? (
        <>
          <CircularProgress
            variant="determinate"
            enableTrackSlot
            value={running.progress}
            size={60}
            thickness={4}
            aria-label={running.name}
          />
          {showsPercent && (
            <span className="dropzone-avatar-percent" aria-hidden="true">
              {Math.round(running.progress)}%
            </span>
          )}
        </>
      ) : (
        <DropArea
          mimeTypes={getSupportedMimeTypes(uploadRules, target.wantedMimeTypes)}
          onFiles={(files) => add(files.slice(0, 1))}
        >
          {input ?? (
            <>
              <Icon name="file_upload" size={40} />
              {inputLabel}
            </>
          )}
        </DropArea>
      )}
    </div>
  );
}

const aspects = (avatar: FileRecord | MediaFile) =>
  '_id' in avatar
    ? { id: avatar._id, thumbnail: avatar.metadata?.thumbnail, name: avatar.filename }
    : { id: avatar.id, thumbnail: avatar.thumbnailId, name: avatar.name };

function Picture({
  avatar,
  width,
  height,
  backgroundSize = 'contain',
  onRemove,
  enableImageViewer,
  showsOriginal,
}: PictureProps & { avatar: FileRecord | MediaFile }) {
  const { t, server } = useKit();
  const [isViewerOpen, setViewerOpen] = useState(false);
  const { id, thumbnail, name } = aspects(avatar);

  return (
    <div className="dropzone-avatar-image" style={{ width, height }}>
      <img
        src={fileAddress(server, showsOriginal ? id : (thumbnail ?? id))}
        alt={name}
        style={{ objectFit: backgroundSize }}
      />
      {enableImageViewer && (
        <IconButton
          className="is-disc is-first"
          icon="open_in_full"
          iconSize={20}
          label={t('instructions.run.step.annyang.files.image.open')}
          onClick={() => setViewerOpen(true)}
        />
      )}
      <IconButton
        className="is-disc"
        icon="close"
        iconSize={20}
        label={`${t('general.button.delete')} ${name}`}
        onClick={() => onRemove()}
      />
      {isViewerOpen && <ViewerModal files={[avatar]} close={() => setViewerOpen(false)} />}
    </div>
  );
}

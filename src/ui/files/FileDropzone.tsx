import { useEffect, type ReactNode } from 'react';

import type { MediaFile } from '../../protocol/files.ts';
import { getSupportedMimeTypes } from '../../shared/rules/uploadRules.ts';
import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { DropArea } from './DropArea.tsx';
import { toMediaFile } from './mediaFile.ts';
import { MediaFileList, type MediaFileListProps } from './MediaFileList.tsx';
import { UploadChoice } from './UploadChoice.tsx';
import { useUploads, type UploadTarget } from './useUploads.ts';

import './fileDropzone.css';

interface UploaderProps extends UploadTarget {
  /** Attached files. The owner must add each upload. */
  files: MediaFile[];
  onAddFile(file: MediaFile): void;
  /** Stands in place of the usual content of the area. */
  input?: ReactNode;
  /** Stands in place of the usual words. */
  label?: string;
}

type ListProps = Pick<
  MediaFileListProps,
  'onRemoveFile' | 'onUpdateFile' | 'inlineFile' | 'inlineFilePageRange' | 'inlineFileLabel'
>;

interface FileDropzoneProps extends UploaderProps, ListProps {
  /** Shows the attached files above the area. */
  showFiles?: boolean;
}

/** Attaches any number of files to what is being edited; the editor keeps their list. */
export function FileDropzone({
  showFiles = false,
  onRemoveFile,
  onUpdateFile,
  inlineFile = null,
  inlineFilePageRange,
  inlineFileLabel,
  ...uploader
}: FileDropzoneProps) {
  const list = { onRemoveFile, onUpdateFile, inlineFile, inlineFilePageRange, inlineFileLabel };
  return (
    <div className="file-dropzone">
      {showFiles && <MediaFileList files={uploader.files} {...list} />}
      <Uploader {...uploader} />
    </div>
  );
}

function Uploader({ files, onAddFile, input, label, ...target }: UploaderProps) {
  const { t, uploadRules } = useKit();
  const { uploads, add, drop, forget } = useUploads(target, (record, size) =>
    onAddFile(toMediaFile(record, size)),
  );
  useEffect(() => forget(files.map(({ id }) => id)), [files, forget]);

  return (
    <>
      {uploads.map(({ key, name, progress, retry }) => (
        <div key={key} className="upload-row">
          <Icon name="file_upload" />
          <span className="upload-row-name">{name}</span>
          {retry ? (
            <UploadChoice name={name} onRetry={retry} onDrop={() => drop(key)} />
          ) : (
            <>
              <span className="upload-row-percent">{Math.round(progress)}%</span>
              <progress value={progress} max={100} aria-label={name} />
            </>
          )}
        </div>
      ))}
      <DropArea mimeTypes={getSupportedMimeTypes(uploadRules, target.wantedMimeTypes)} multiple onFiles={add}>
        {input ?? (
          <>
            <Icon name="folder_open" size={50} className="color-primary" />
            {label ?? t('instructions.editor.stepForm.input.files.label')}
          </>
        )}
      </DropArea>
    </>
  );
}

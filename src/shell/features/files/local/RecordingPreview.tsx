import { useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createRecordingUploadService } from '../../recordings/recordingUploadService.ts';
import { createRecordService } from '../../recordings/recordService.ts';
import { Player, PreviewFrame } from '../preview/PreviewFrame.tsx';
import { deleteLocalRecording } from './deletion.ts';

import './localRecordings.css';

interface RecordingInputs {
  /** The joined media. */
  file: Blob;
  filename: string;
  localFileId: string;
  isRunning: boolean;
}

/** Plays a local recording. An upload that it started goes on when it closes. */
export default function RecordingPreview({ locals, close, cancel }: DialogProps<RecordingInputs>) {
  const { file, filename, localFileId, isRunning } = locals;
  const shell = useShell();
  const { callControl, fileService, logger, storage, toast } = shell;
  const t = useTexts();
  const recordService = useService(createRecordService);
  const upload = useValue(useService(createRecordingUploadService).uploads).get(localFileId);
  const isDownloading = useValue(fileService.isDownloading);
  const [isUploaded, setUploaded] = useState(false);
  // Only a part would arrive of a recording that is still being written.
  const mayUpload =
    !isRunning && storage.data.config?.recording?.allow_sync && callControl.getCallID() === '';
  useCallEnd(close);

  const download = () =>
    recordService.downloadProvidedData(file, filename).catch((error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    });

  const removal = {
    icon: 'delete',
    text: t('dialog.filemanager.button.deleteFile'),
    isDisabled: isUploaded,
    run: async () => (await deleteLocalRecording(shell, localFileId, filename)) && close(),
  };

  function uploadButton() {
    if (isUploaded)
      return <IconButton icon="cloud_done" label={t('service.record.upload.success')} disabled />;
    if (upload) {
      const stop = () => recordService.stopUpload(localFileId).catch(logger.error);
      return (
        <IconButton
          icon="stop"
          label={t('dialog.filemanager.button.stopUploadLocalRecording')}
          onClick={stop}
        />
      );
    }
    const start = () => recordService.persistRecordingInServerById(localFileId).then(setUploaded);
    return (
      mayUpload && (
        <IconButton
          icon="cloud_upload"
          label={t('dialog.filemanager.button.uploadLocalRecording')}
          onClick={start}
        />
      )
    );
  }

  const percent = isUploaded ? 100 : upload?.percent;
  const tools = (
    <>
      {fileService.isDownloadSupported() && (
        <IconButton
          icon="download"
          label={t('general.button.download')}
          disabled={isDownloading}
          onClick={download}
        />
      )}
      {Boolean(percent) && <span className="local-recording-percent">{percent}%</span>}
      {uploadButton()}
      {!isRunning && (
        <ActionMenu icon="delete" label={t('general.button.delete')} actions={() => [removal]} />
      )}
    </>
  );
  return (
    <PreviewFrame filename={filename} tools={tools} onClose={cancel}>
      <Player media={file} name={filename} />
    </PreviewFrame>
  );
}

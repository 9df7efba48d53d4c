import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Progress } from '../../../../ui/notices/Progress.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createRecordingUploadService } from '../../recordings/recordingUploadService.ts';
import type { LocalRecording } from '../../recordings/recordService.ts';
import { MediaGrid, MediaTile } from '../MediaGrid.tsx';
import { createLocalList } from './localList.ts';
import { tileOf, type LocalSituation } from './rules.ts';

import './localRecordings.css';

/** The file manager's view of the recordings on this device. */
export default function LocalRecordings() {
  const shell = useShell();
  const t = useTexts();
  const [list] = useState(() => createLocalList(shell));
  const recordings = useValue(list.localRecordings);
  const uploaded = useValue(list.uploaded);
  const uploads = useValue(useService(createRecordingUploadService).uploads);
  const situation: LocalSituation = {
    uploading: [...uploads.keys()][0],
    opening: useValue(list.opening)?.id,
    inCall: shell.callControl.getCallID() !== '',
    isAllowedToSync: Boolean(shell.storage.data.config?.recording?.allow_sync),
  };
  useEffect(() => list.follow(), [list]);

  function content() {
    if (recordings === 'loading') return <ListNotice text={t('general.label.loading')} />;
    if (recordings === 'failed') {
      return (
        <ListNotice
          icon="error_outline"
          text={t('dialog.filemanager.error.notLoaded')}
          onRetry={list.reload}
        />
      );
    }
    if (recordings.length === 0) {
      return <ListNotice icon="videocam" text={t('dialog.filemanager.localrecording.empty')} />;
    }
    return (
      <MediaGrid kind="videos">
        {recordings.map((recording) => {
          const percent = uploads.get(recording.id)?.percent || uploaded[recording.id] || 0;
          return <RecordingTile key={recording.id} {...{ recording, list, situation, percent }} />;
        })}
      </MediaGrid>
    );
  }

  return (
    <div className="local-recordings">
      <h3>{t('dialog.filemanager.label.localVideos')}</h3>
      {situation.isAllowedToSync && <p>{t('dialog.filemanager.localrecording.infotext')}</p>}
      {content()}
    </div>
  );
}

interface RecordingTileProps {
  recording: LocalRecording;
  list: ReturnType<typeof createLocalList>;
  situation: LocalSituation;
  percent: number;
}

function RecordingTile({ recording, list, situation, percent }: RecordingTileProps) {
  const t = useTexts();
  const { isEncrypted, isRunning, localeCreated, name } = recording;
  const tile = tileOf(recording, situation);
  const isDecrypting = isEncrypted && tile.isOpening;
  const words = isDecrypting ? t('filemanager.label.localVideo.decrypting') : localeCreated;
  const picture = (
    <>
      {tile.isOpening && <Loader size="small" />}
      <Icon name={isEncrypted ? (isDecrypting ? 'lock_open' : 'lock') : 'movie'} size={32} />
      <span>{words}</span>
    </>
  );
  const actions = () => [
    { icon: 'download', text: t('general.button.download'), run: () => list.downloadRecording(recording) },
    { icon: 'delete', text: t('general.button.delete'), run: () => list.deleteLocalRecording(recording) },
  ];
  const uploadText = t('dialog.filemanager.button.uploadLocalRecording');

  return (
    <MediaTile
      name={`${words}, ${name}`}
      picture={picture}
      badges={[isRunning && t('dialog.screenRecorder.recordSession')]}
      isGreyed={tile.isGreyed}
      onOpen={() => list.showLocalVideo(recording)}
    >
      {tile.hasProgress && (
        <div className="local-recording-progress">
          <Progress label={uploadText} percent={percent} />
          {percent > 0 && `${percent}%`}
        </div>
      )}
      {(tile.hasUpload || tile.hasStop) && (
        <IconButton
          icon={tile.hasStop ? 'stop' : 'cloud_upload'}
          label={tile.hasStop ? t('dialog.filemanager.button.stopUploadLocalRecording') : uploadText}
          onClick={() => (tile.hasStop ? list.stopUpload(recording) : list.uploadRecording(recording))}
        />
      )}
      {tile.hasMenu && (
        <ActionMenu label={t('dialog.filemanager.label.menu', { filename: name })} actions={actions} />
      )}
    </MediaTile>
  );
}

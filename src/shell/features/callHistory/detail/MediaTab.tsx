import type { CadScene } from '../../../../protocol/cadModels.ts';
import type { FileRecord } from '../../../../protocol/files.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useAccess } from '../../../components/useAccess.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { pictureAddress } from '../../cad/library/rules.ts';
import { showScenePreview } from '../../cad/library/showScenePreview.ts';
import { createFilemanagerService } from '../../files/filemanagerService.ts';
import { MediaTile, Thumbnail } from '../../files/MediaGrid.tsx';
import { baseOf, isOwn, newestFirst, thumbnailsIn } from '../../files/rules.ts';
import type { CallEntry } from '../callEntry.ts';
import type { HistoryScreen } from '../historyScreen.ts';
import { MediaGroup } from './MediaGroup.tsx';

const TEXT = 'dialog.callhistory.tab.media.text';

export function MediaTab({ call, screen }: { call: CallEntry; screen: HistoryScreen }) {
  const { auth, dialogs, storage } = useShell();
  const t = useTexts();
  const filemanagerService = useService(createFilemanagerService);
  const hasScenes = useAccess().getFeature('CAD_MANAGER').isAccessable();
  const { photos, videos, scenes } = useValue(screen);
  const me = auth.getCurrentUser()._id;
  const server = storage.data.credentials.hostname;
  const onRetry = screen.refreshCallExtras;

  function showPreview(file: FileRecord) {
    filemanagerService.showPreview({ file, callReference: true }, true, (result) => {
      if (result !== 'deleted' && result !== 'dereferenced') return;
      screen.loadCall(call.callID);
      screen.refreshList();
    });
  }

  const photoTiles = (all: FileRecord[]) =>
    thumbnailsIn(all).map((photo) => (
      <MediaTile
        key={photo._id}
        name={baseOf(photo, all).filename}
        picture={<Thumbnail file={photo} address={fileAddress(server, photo._id)} />}
        badges={[
          photo.metadata?.original === true && t('dialog.callhistory.text.original'),
          isOwn(photo, me) && t('dialog.callhistory.text.myupload'),
        ]}
        onOpen={() => showPreview(baseOf(photo, all))}
      />
    ));

  const videoTiles = (all: FileRecord[]) =>
    newestFirst(all).map((video) => (
      <MediaTile
        key={video._id}
        name={video.filename}
        picture={<Thumbnail file={video} />}
        onOpen={() => showPreview(video)}
      />
    ));

  function badgeOf(scene: CadScene) {
    if (isOwn(scene, me)) return t('dialog.callhistory.text.mySceneUpload');
    const isSharedUpload = scene.metadata?.sharedWith?.some((id) => id === me);
    return t(`dialog.callhistory.text.${isSharedUpload ? 'sharedSceneUpload' : 'notSharedSceneUpload'}`);
  }

  async function showScene(scene: CadScene, all: CadScene[]) {
    const isRemoved = await showScenePreview(dialogs, scene, all, { callReference: true, model: [] });
    if (isRemoved) screen.refreshCallExtras();
  }

  const sceneTiles = (all: CadScene[]) =>
    thumbnailsIn(all).map((scene) => (
      <MediaTile
        key={scene._id}
        name={baseOf(scene, all).filename}
        picture={<Thumbnail file={scene} address={pictureAddress(server, scene._id)} />}
        badges={[badgeOf(scene)]}
        onOpen={() => void showScene(scene, all)}
      />
    ));

  return (
    <div className="call-media">
      <MediaGroup
        heading={<h4>{t(`${TEXT}.images`)}</h4>}
        empty={t(`${TEXT}.noImages`)}
        files={photos}
        tilesOf={photoTiles}
        onRetry={onRetry}
      />
      <MediaGroup
        kind="videos"
        heading={<h4>{t(`${TEXT}.videos`)}</h4>}
        empty={t(`${TEXT}.noVideos`)}
        files={videos}
        tilesOf={videoTiles}
        onRetry={onRetry}
      />
      {hasScenes && (
        <MediaGroup
          heading={<h4>{t(`${TEXT}.scenes`)}</h4>}
          empty={t(`${TEXT}.noScenes`)}
          files={scenes}
          tilesOf={sceneTiles}
          onRetry={onRetry}
        />
      )}
      <p className="call-note">
        <i>{t(`${TEXT}.noAutoUploadForRecordedSessions`)}</i>
      </p>
    </div>
  );
}

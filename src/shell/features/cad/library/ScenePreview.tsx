import { useEffect, useRef, useState } from 'react';

import type { CadModelFile, CadScene } from '../../../../protocol/cadModels.ts';
import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import { useIsViewerOpen } from '../../../components/useIsViewerOpen.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { shareInWhiteboard } from '../../collaboration/viewers/shareFile.ts';
import { showDeleteDialog, showShareFileDialog } from '../../files/fileDialogs.ts';
import { FailureNotice } from '../../files/preview/FailureNotice.tsx';
import type { DeleteResult, Removal } from '../../files/removals.ts';
import { isOwn, kindOf } from '../../files/rules.ts';
import { startScene } from './startScene.ts';

import '../../files/preview/preview.css';
import './scenePreview.css';

export interface SceneInputs {
  file: CadScene;
  /** It is shown as one of a call's scenes. */
  callReference?: boolean;
  /** The models of the library. A call has none, and asks for them when the scene starts. */
  model: readonly CadModelFile[];
}

/** The picture of a saved scene, and what may be done with it. */
export default function ScenePreview({ locals, close, cancel }: DialogProps<SceneInputs, DeleteResult>) {
  const { file, callReference = false, model: models } = locals;
  const shell = useShell();
  const { auth, callControl, dialogs, feature, platform, sessionControl, storage } = shell;
  const t = useTexts();
  const [inCall] = useState(() => callControl.getCallID() !== '');
  const isViewerOpen = useIsViewerOpen();
  const { isRestricted } = useValue(sessionControl.live);
  const [hasFailed, setFailed] = useState(false);
  const starting = useRef<AbortController>(undefined);
  useEffect(() => () => starting.current?.abort(), []);
  useCallEnd(() => close(undefined));

  const { _id: userID = '' } = auth.getCurrentUser();
  const { sharedWith, callID, cadScene } = file.metadata;
  const own = isOwn(file, userID);
  const mayUse = own || sharedWith?.includes(userID);
  const isImage = kindOf(file) === 'image';
  const address = fileAddress(storage.data.credentials.hostname, file._id);

  async function start() {
    starting.current?.abort();
    starting.current = new AbortController();
    if (await startScene(shell, file, models, starting.current.signal)) cancel();
  }

  const isModelThere = callReference || models.some(({ _id }) => _id === file.metadata.originalModel);
  const isPhoneApp = platform.androidApp || platform.iOSApp;
  const named = (tooltip: string, name = tooltip) => ({
    label: t(name),
    title: isPhoneApp ? '' : t(tooltip),
  });
  const remover = (type: Removal, tooltip: string, name: string) => (
    <IconButton
      icon="delete"
      {...named(tooltip, name)}
      onClick={() => showDeleteDialog(shell, { file, type }, close)}
    />
  );
  const toWhiteboard = {
    icon: 'draw',
    text: t('dialog.filemanager.button.shareInWhiteboard'),
    run: () => shareInWhiteboard(shell, file._id),
  };
  const startTooltip = isViewerOpen
    ? 'dialog.cadManager.preview.tooltip.viewerNotAvailable'
    : !mayUse
      ? 'dialog.cadManager.preview.tooltip.sceneNotAvailable'
      : isModelThere
        ? 'dialog.cadManager.preview.tooltip.startScene'
        : 'dialog.cadManager.error.modelIsGone';
  const removeShare = 'dialog.filemanager.preview.ariaLabel.removeShare';
  const download = t('dialog.cadManager.preview.tooltip.downloadImage');

  const tools = (
    <div className="cad-scene-tools">
      {inCall && !isRestricted && isImage && own && !isViewerOpen && (
        <ActionMenu
          icon="share"
          label={t('dialog.filemanager.preview.ariaLabel.share')}
          actions={() => [toWhiteboard]}
        />
      )}
      {own &&
        remover(
          'ownFile',
          'dialog.cadManager.preview.tooltip.deleteScene',
          'dialog.filemanager.preview.ariaLabel.delete',
        )}
      {cadScene && !isRestricted && (
        <IconButton
          icon="module:cad_viewer"
          className="cad-scene-start"
          {...named(startTooltip)}
          disabled={
            !mayUse || !isModelThere || isViewerOpen || !feature.getFeature('CAD_VIEWER').isAccessable()
          }
          onClick={() => void start()}
        />
      )}
      {!own &&
        !callReference &&
        remover('sharedFile', 'dialog.cadManager.preview.tooltip.removeSharedScene', removeShare)}
      {!own &&
        callID &&
        callReference &&
        remover(
          'referencedInCallFile',
          'dialog.cadManager.preview.tooltip.removeSharedCallScene',
          removeShare,
        )}
      {own && (
        <IconButton
          icon="group_add"
          {...named('dialog.cadManager.preview.tooltip.shareScene')}
          onClick={() => showShareFileDialog(dialogs, file)}
        />
      )}
      {!isPhoneApp && (
        <a
          className="icon-button"
          href={address}
          download={file.filename}
          aria-label={download}
          title={download}
          vuzix-focus="true"
        >
          <Icon name="download" />
        </a>
      )}
      <IconButton
        icon="navigation:close"
        {...named('dialog.cadManager.preview.tooltip.close')}
        autoFocus={platform.hmt1}
        onClick={() => cancel()}
        {...wayOut}
      />
    </div>
  );

  return (
    <>
      <DialogBar
        className="cad-scene-bar"
        title={`${t('dialog.filemanager.preview.text.preview')}: ${file.filename}`}
        tools={tools}
      />
      <div className="file-preview-content cad-scene-picture">
        {hasFailed && (
          <FailureNotice
            file={file}
            icon="broken_image"
            text={t('dialog.filemanager.preview.error.picture')}
            retry={() => setFailed(false)}
          />
        )}
        {isImage && !hasFailed && (
          <img src={address} alt={file.filename} draggable={false} onError={() => setFailed(true)} />
        )}
      </div>
    </>
  );
}

import { useId, useState } from 'react';

import {
  CONVERTING_STATES,
  type CadModelFile,
  type CadQuality,
  type CadScene,
} from '../../../../protocol/cadModels.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { Progress } from '../../../../ui/notices/Progress.tsx';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { startCadViewer } from '../../../components/embedding/openCadViewer.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import type { ModelList } from './modelList.ts';
import {
  classify,
  clientState,
  hasQuality,
  isConverting,
  percentOf,
  preselectedQuality,
  stateOf,
  uploadTimeOf,
  type Listing,
} from './rules.ts';
import { SceneGrid } from './SceneGrid.tsx';
import { useModelActions } from './useModelActions.ts';

const QUALITIES = [
  { value: '0', text: 'dialog.cadViewer.modelQuality.high' },
  { value: '1', text: 'dialog.cadViewer.modelQuality.mixed' },
  { value: '2', text: 'dialog.cadViewer.modelQuality.low' },
] as const;

interface ModelCardProps {
  model: CadModelFile;
  /** The thumbnails of its scenes. */
  scenes: CadScene[];
  listing: Listing;
  list: ModelList;
  isCadViewerOpen: boolean;
  isUnfolded: boolean;
  onUnfold(): void;
}

export function ModelCard({
  model,
  scenes,
  listing,
  list,
  isCadViewerOpen,
  isUnfolded,
  onUnfold,
}: ModelCardProps) {
  const { sessionControl, storage } = useShell();
  const { isRestricted } = useValue(sessionControl.live);
  const t = useTexts();
  const nameId = useId();
  const server = storage.data.credentials.hostname;
  const { filename, metadata } = model;
  const { type, icon, stockIcon } = classify(model, server);
  const [brokenIcon, setBrokenIcon] = useState<string>();
  useRetry(brokenIcon ? () => setBrokenIcon(undefined) : undefined);
  const { menu, removal } = useModelActions(model, list);
  const hasFailed = stateOf(metadata) === CONVERTING_STATES.ERROR;
  const hasScenes = scenes.length > 0;

  return (
    <li className={`cad-model${hasFailed ? ' has-failed' : ''}`} aria-labelledby={nameId}>
      <img
        src={icon === brokenIcon ? stockIcon : icon}
        alt=""
        draggable={false}
        onError={() => setBrokenIcon(icon)}
      />
      <div className="cad-model-facts">
        <h3 id={nameId}>{filename}</h3>
        <p>
          <span>{`${t('dialog.filemanager.documents.label.type').replace(/:$/, '')}: ${type}`}</span>
          <span>{`${t('dialog.filemanager.documents.label.uploadDate')} ${uploadTimeOf(model)}`}</span>
        </p>
        {isConverting(metadata) && <Progress label={filename} percent={percentOf(metadata)} />}
        <p className="cad-model-status">
          Status: {metadata.status && `${t(clientState(metadata))}${metadata.status.time ?? ''}`}
        </p>
      </div>
      {!hasFailed && (
        <ActionMenu label={t('dialog.cadManager.button.actions', { filename })} actions={menu} />
      )}
      <div className="cad-model-controls">
        <button
          type="button"
          className="bar-button"
          disabled={!hasScenes}
          aria-expanded={hasScenes && isUnfolded}
          aria-describedby={nameId}
          onClick={onUnfold}
          vuzix-focus="true"
        >
          {t('dialog.cadManager.sidenav.text.scenes')}
          <Icon name={hasScenes && isUnfolded ? 'expand_less' : 'expand_more'} />
        </button>
        {hasFailed ? (
          <button
            type="button"
            className="button"
            aria-describedby={nameId}
            onClick={removal.run}
            vuzix-focus="true"
          >
            {removal.text}
          </button>
        ) : (
          !isRestricted && <Starter {...{ model, nameId, isCadViewerOpen }} />
        )}
      </div>
      {hasScenes && isUnfolded && <SceneGrid scenes={scenes} listing={listing} />}
    </li>
  );
}

function Starter({
  model,
  nameId,
  isCadViewerOpen,
}: Pick<ModelCardProps, 'model' | 'isCadViewerOpen'> & { nameId: string }) {
  const shell = useShell();
  const { androidApp, iOSApp, vuzix, hmt1 } = shell.platform;
  const t = useTexts();
  const [chosen, choose] = useState<CadQuality | ''>('');
  const { metadata } = model;
  const quality =
    chosen && hasQuality(metadata, chosen)
      ? chosen
      : preselectedQuality(metadata, androidApp || iOSApp || vuzix || hmt1);
  const options = QUALITIES.map(({ value, text }) => ({
    value,
    text: t(text),
    disabled: !hasQuality(metadata, value),
  }));
  const hasTooltip = isCadViewerOpen && !androidApp && !iOSApp;

  return (
    <>
      <Choice<CadQuality | ''>
        label={t('dialog.cadViewer.settings.changeModelText')}
        options={quality ? options : [{ value: '', text: '–', disabled: true }, ...options]}
        value={quality ?? ''}
        onChange={choose}
      />
      <button
        type="button"
        className="button is-primary"
        disabled={!quality || isCadViewerOpen || !shell.feature.getFeature('CAD_VIEWER').isAccessable()}
        title={hasTooltip ? t('dialog.cadManager.preview.tooltip.viewerNotAvailable') : undefined}
        aria-describedby={nameId}
        onClick={() => quality && startCadViewer(shell, metadata, { id: model._id, quality })}
        vuzix-focus="true"
      >
        {t('dialog.cadManager.button.start')}
      </button>
    </>
  );
}

import { useState } from 'react';

import { CheckLine } from '../../../../../ui/inputs/CheckLine.tsx';
import { Choice } from '../../../../../ui/inputs/Choice.tsx';
import type { DialogProps, Dialogs } from '../../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../../core/texts/useTexts.ts';
import { settingsChange, type ViewerSettings } from '../../state/settings.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import { ViewerDialogFrame } from './ViewerDialogFrame.tsx';

type Switch = {
  [Name in keyof ViewerSettings]: ViewerSettings[Name] extends boolean ? Name : never;
}[keyof ViewerSettings];

function SettingsDialog({
  locals: { viewer },
  close,
  cancel,
}: DialogProps<{ viewer: OpenViewer }, ViewerSettings>) {
  const t = useTexts();
  const [settings, setSettings] = useState(viewer.settings.get);
  const { reloadRequired } = settingsChange(viewer.settings.get(), settings);
  const change = (fields: Partial<ViewerSettings>) => setSettings({ ...settings, ...fields });
  const line = (name: Switch, text: string, disabled = false) => (
    <CheckLine
      label={t(`dialog.cadViewer.settings.${text}`)}
      checked={settings[name]}
      disabled={disabled}
      onChange={(isOn) => change({ [name]: isOn })}
    />
  );

  return (
    <ViewerDialogFrame
      title={t('dialog.cadViewer.settings.title')}
      onSave={() => close(settings)}
      onCancel={cancel}
    >
      <fieldset>
        <legend>{t('dialog.cadViewer.settings.general')}</legend>
        {line('peerViewActive', 'peerView', !viewer.isInCall)}
        {viewer.isMobile && line('showGamePad', 'gamePad')}
        {line('showShadowSelectionLines', 'selectionLines')}
        {line('showShadowAnnotationLines', 'annotationLines')}
        {line('showGrid', 'grid')}
      </fieldset>
      <fieldset>
        <legend>{t('dialog.cadViewer.settings.quality')}</legend>
        <output className="cad-reload-notice">
          {reloadRequired && t('dialog.cadViewer.settings.reloadText')}
        </output>
        {line('antiAliasing', 'antiAliasing')}
        <div className="cad-resolution">
          <input
            id="dddW-resolutionSlider"
            type="range"
            className="cad-slider"
            min={0}
            max={1}
            step={0.05}
            aria-label={t('dialog.cadViewer.ariaLabel.resolution')}
            vuzix-focus="true"
            value={settings.resolutionMultiplier}
            onChange={({ target }) => change({ resolutionMultiplier: Number(target.value) })}
          />
          <span>{t('dialog.cadViewer.settings.resolution.performance')}</span>
          <span aria-hidden>{settings.resolutionMultiplier}</span>
          <span>{t('dialog.cadViewer.settings.resolution.quality')}</span>
        </div>
        <Choice
          label={t('dialog.cadViewer.settings.changeModelText')}
          options={[
            { value: '0', text: t('dialog.cadViewer.modelQuality.high'), disabled: !settings.modelHQ },
            { value: '1', text: t('dialog.cadViewer.modelQuality.mixed'), disabled: !settings.modelMix },
            { value: '2', text: t('dialog.cadViewer.modelQuality.low'), disabled: !settings.modelLQ },
          ]}
          value={settings.modelQuality}
          onChange={(modelQuality) => change({ modelQuality })}
        />
      </fieldset>
    </ViewerDialogFrame>
  );
}

export function showSettingsDialog(dialogs: Pick<Dialogs, 'show'>, viewer: OpenViewer) {
  const options = {
    multiple: true,
    escapeToClose: false,
    fullscreen: viewer.isMobile,
    signal: viewer.signal,
  };
  dialogs.show(SettingsDialog, { viewer }, options).then(viewer.saveSettings, () => {});
}

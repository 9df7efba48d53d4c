import { useEffect, useRef, useState } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { Progress } from '../../../ui/notices/Progress.tsx';
import { StoredHtml } from '../../../ui/stored/StoredHtml.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import { borrowDevices } from '../../core/devices/borrowDevices.ts';
import { qualitySteps, type QualityClass } from '../../core/devices/quality.ts';
import type { TestProgress } from '../../core/devices/speedTest.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './connectionSettings.css';

const VERDICTS: Record<string, string> = {
  GPRS: 'dialog.selectQuality.text.veryPoorQualityDetected',
  EDGE: 'dialog.selectQuality.text.poorQualityDetected',
  UMTS: 'dialog.selectQuality.text.mediumQualityDetected',
  HSDPA: 'dialog.selectQuality.text.goodQualityDetected',
  LTE: 'dialog.selectQuality.text.veryGoodQualityDetected',
};

/** Measures the line, and lets the person choose the quality of their picture. */
export default function ConnectionSettings({ close, cancel }: DialogProps) {
  const shell = useShell();
  const { broadcasts, feature, platform, qosProvider } = shell;
  const t = useTexts();
  const progress = useValue(qosProvider.progress);
  const [chosen, setChosen] = useState<QualityClass>();
  const middleStep = useRef<HTMLButtonElement>(null);
  const selected = chosen ?? (qosProvider.getConnectionType() || 'HSDPA');
  const verdict = VERDICTS[qosProvider.getTestResults()?.resultConnectionType ?? ''];
  const connectionTest = feature.getFeature('CONNECTIONTEST');
  const steps = qualitySteps(t);
  const isFinished = progress.phase === 'finished' || progress.phase === 'timeout';
  useCallEnd(cancel);

  useEffect(() => {
    if (!qosProvider.getTestResults()) void qosProvider.performFullSpeedTest();
  }, [qosProvider]);

  // On voice glasses every button asks for the focus, and the last would get it.
  useEffect(() => {
    if (isFinished) middleStep.current?.focus();
  }, [isFinished]);

  function repeat() {
    setChosen(undefined);
    void qosProvider.performFullSpeedTest();
  }

  function save(type: QualityClass) {
    qosProvider.setConnectionType(type);
    borrowDevices(shell);
    broadcasts.send('mediasettings:update', false);
    close();
  }

  const actions = (
    <>
      {connectionTest.isAccessable() && (
        <DialogButton
          variant="text"
          title={t('feature.description.connectiontest')}
          onClick={() => feature.open('CONNECTIONTEST')}
        >
          {connectionTest.icon && <Icon name={connectionTest.icon} />}
          {t(connectionTest.i18n ?? '')}
        </DialogButton>
      )}
      <DialogButton onClick={repeat}>{t('dialog.selectQuality.button.repeatTest')}</DialogButton>
      <DialogButton variant="contained" onClick={() => save(selected)}>
        {t('general.button.save')}
      </DialogButton>
    </>
  );

  return (
    <DialogFrame
      title={t('feature.title.connection_settings')}
      className="connection-settings"
      onClose={cancel}
      actions={isFinished && !platform.vuzix && actions}
    >
      {!isFinished && <Measuring {...progress} />}
      {progress.phase === 'timeout' && (
        <p role="alert">
          {`${t('dialog.selectQuality.text.couldNotPerform')} ${t('dialog.selectQuality.text.connectionNotReliable')}`}
        </p>
      )}
      {isFinished && platform.vuzix && (
        <div className="connection-settings-steps">
          {steps.map(({ id, shortName }) => (
            <DialogButton key={id} ref={id === 'UMTS' ? middleStep : undefined} onClick={() => save(id)}>
              {`${shortName} (${id})`}
            </DialogButton>
          ))}
        </div>
      )}
      {isFinished && !platform.vuzix && (
        <>
          {verdict && progress.phase === 'finished' && <StoredHtml html={t(verdict)} />}
          <Choice
            label={t('dialog.selectQuality.label.connectionQuality')}
            options={steps.map(({ id, name }) => ({ value: id, text: name }))}
            value={selected}
            onChange={(type) => setChosen(type)}
          />
        </>
      )}
    </DialogFrame>
  );
}

function Measuring({ probing, percent, avgLatency, avgUpstream, avgDownstream }: TestProgress) {
  const t = useTexts();
  const heading = t('dialog.selectQuality.text.determiningSpeed');
  const figure = (text: string, value: number) =>
    value > 0 && <div>{t(text, { placeholder: Math.trunc(value) })}</div>;
  return (
    <div>
      <p>{heading}</p>
      <Progress label={heading} percent={percent} />
      <div>{`${t('dialog.selectQuality.text.test')} ${probing || t('dialog.selectQuality.text.starting')}`}</div>
      {figure('dialog.selectQuality.text.latency', avgLatency)}
      {figure('dialog.selectQuality.text.bandwidthUpstream', avgUpstream)}
      {figure('dialog.selectQuality.text.bandwidthDownstream', avgDownstream)}
    </div>
  );
}

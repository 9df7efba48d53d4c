import { useEffect, useState, type ReactNode } from 'react';

import {
  NO_CAMERA_ID,
  NO_MICROPHONE_ID,
  NOT_CONNECTED_ID,
  type AvailableDevices,
  type MediaDeviceEntry,
} from '../../../protocol/bridge.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { isQualityClass, qualitySteps } from '../../core/devices/quality.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createRemoteSettings } from './remoteSettings.ts';
import { BOTH_KINDS, covers, readChoice } from './rules.ts';

const LONGEST_ANSWER = 6000;

/** The choices to use none. They come in the sender's language, which may be another one. */
const NONE: Record<string, string> = {
  [NO_CAMERA_ID]: 'dialog.selectCamera.option.noCamera',
  [NO_MICROPHONE_ID]: 'dialog.selectCamera.option.noMicrophone',
  [NOT_CONNECTED_ID]: 'dialog.selectCamera.option.notConnected',
};

/** What the sender has told, and over it what is chosen here: an answer may come late, or twice. */
function useSenderChoices<Told extends object>() {
  const [told, setTold] = useState<Told>();
  const [draft, setDraft] = useState<Partial<Told>>();
  const shown = told && { ...told, ...draft };
  return {
    shown,
    setTold,
    choose: (choice: Partial<Told>) => setDraft({ ...draft, ...choice }),
    forget: () => setDraft(undefined),
    /** The choice is on its way; only a later one goes before the answer. */
    apply() {
      setTold(shown);
      setDraft(undefined);
    },
  };
}

interface FormProps {
  heading: string;
  /** The sender has answered. */
  isReady: boolean;
  onRefresh(): void;
  onSave(): void;
  children: ReactNode;
}

function Form({ heading, isReady, onRefresh, onSave, children }: FormProps) {
  const t = useTexts();
  const { sender } = useValue(useShell().sessionControl.live);
  const [isUnanswered, setUnanswered] = useState(false);
  if (isReady && isUnanswered) setUnanswered(false);

  useEffect(() => {
    if (isReady || isUnanswered) return;
    const timer = setTimeout(setUnanswered, LONGEST_ANSWER, true);
    return () => clearTimeout(timer);
  }, [isReady, isUnanswered]);

  function refresh() {
    setUnanswered(false);
    onRefresh();
  }

  return (
    <>
      <DialogContent>
        <h3>{heading}</h3>
        {children}
        {isUnanswered && (
          <p role="alert">{t(`dialog.remoteSettings.text.${sender ? 'noAnswer' : 'noSender'}`)}</p>
        )}
      </DialogContent>
      <DialogActions>
        <DialogButton disabled={!isReady && !isUnanswered} onClick={refresh}>
          {t('dialog.selectCamera.button.refresh')}
        </DialogButton>
        <DialogButton variant="contained" disabled={!isReady} onClick={onSave}>
          {t('dialog.remoteSettings.button.saveChanges')}
        </DialogButton>
      </DialogActions>
    </>
  );
}

export function SenderQuality() {
  const { broadcasts, service } = useShell();
  const t = useTexts();
  const remote = service(createRemoteSettings);
  const { shown, setTold, choose, forget, apply } = useSenderChoices<{ quality: string }>();
  const chosen = shown?.quality ?? '';
  const [isReady, setReady] = useState(false);
  const steps = qualitySteps(t);

  useEffect(() => {
    remote.getSenderQuality();
    return broadcasts.on('remoteSettings:senderQuality', ({ quality }) => {
      setTold({ quality: isQualityClass(quality) ? quality : '' });
      setReady(true);
    });
  }, [broadcasts, remote, setTold]);

  function refresh() {
    setReady(false);
    forget();
    remote.getSenderQuality();
  }

  function save() {
    const step = steps.find(({ id }) => id === chosen);
    if (!step) return;
    setReady(false);
    apply();
    remote.setRemoteQuality(step);
  }

  return (
    <Form
      heading={t('dialog.selectRemoteQuality.heading.setQuality')}
      isReady={isReady}
      onRefresh={refresh}
      onSave={save}
    >
      <p>{`${t('dialog.selectRemoteQuality.text.pleaseNote')} ${t('dialog.selectRemoteQuality.text.mightConsume')}`}</p>
      <Choice
        label={t('dialog.selectQuality.label.connectionQuality')}
        options={[
          ...(chosen
            ? []
            : [{ value: '', text: t('dialog.selectRemoteQuality.placeholder'), disabled: true }]),
          ...steps.map(({ id, name }) => ({ value: id, text: name })),
        ]}
        value={chosen}
        onChange={(quality) => choose({ quality })}
      />
    </Form>
  );
}

export function SenderDevices() {
  const t = useTexts();
  const remote = useShell().service(createRemoteSettings);
  const { sender, isPaused } = useValue(useShell().sessionControl.live);
  const hasAccess = covers(useValue(remote.granted), BOTH_KINDS);

  useEffect(() => {
    if (!hasAccess) remote.remoteCheckPermissions(BOTH_KINDS);
  }, [hasAccess, remote]);

  if (hasAccess) return <GrantedDevices />;
  return (
    <>
      <DialogContent>
        <h3>{t('dialog.remoteSettings.heading.setDevices')}</h3>
        <p>{t('dialog.remotePermissions.text.notAvailable')}</p>
        <output>{!sender && !isPaused && t('dialog.remoteSettings.text.noSender')}</output>
      </DialogContent>
      <DialogActions>
        <DialogButton variant="contained" onClick={() => remote.requestPermissions(BOTH_KINDS)}>
          {t('dialog.remotePermissions.button.requestPermissions')}
        </DialogButton>
      </DialogActions>
    </>
  );
}

function GrantedDevices() {
  const { broadcasts, service } = useShell();
  const t = useTexts();
  const remote = service(createRemoteSettings);
  const { shown: devices, setTold, choose, forget, apply } = useSenderChoices<AvailableDevices>();
  const [isReady, setReady] = useState(false);

  useEffect(() => {
    remote.getSenderDevices();
    return broadcasts.on('remoteSettings:senderDevices', (news) => {
      setTold(news.devices);
      setReady(true);
    });
  }, [broadcasts, remote, setTold]);

  function refresh() {
    setReady(false);
    forget();
    remote.getSenderDevices();
  }

  function save() {
    setReady(false);
    apply();
    remote.setRemoteDevices(readChoice(devices));
  }

  const choiceOf = (
    field: 'selectedCamera' | 'selectedMicrophone',
    list: MediaDeviceEntry[],
    label: string,
  ) => (
    <Choice
      label={label}
      options={list.map(({ deviceId, label }) => ({
        value: deviceId,
        text: Object.hasOwn(NONE, deviceId) ? t(NONE[deviceId]!) : label,
      }))}
      value={(devices?.[field] || undefined)?.deviceId ?? ''}
      onChange={(id) => choose({ [field]: list.find(({ deviceId }) => deviceId === id) })}
    />
  );

  const hasNone = devices?.selectedCamera && devices.selectedCamera.deviceId === NO_CAMERA_ID;
  /** Over "no camera" a side counts only when it is named as the camera. */
  const chooseSide = (side: string) =>
    choose({
      selectedFacingMode: side,
      selectedCamera: devices?.selectedCamera && { deviceId: side, label: '' },
    });

  return (
    <Form
      heading={t('dialog.remoteSettings.heading.setDevices')}
      isReady={isReady}
      onRefresh={refresh}
      onSave={save}
    >
      {devices?.isUsingFacingMode ? (
        <Choice
          label={t('dialog.selectCamera.label.camera')}
          options={[
            ...(hasNone ? [{ value: NO_CAMERA_ID, text: t(NONE[NO_CAMERA_ID]!), disabled: true }] : []),
            { value: 'environment', text: t('services.facingmode.backfacing') },
            { value: 'user', text: t('services.facingmode.frontfacing') },
          ]}
          value={hasNone ? NO_CAMERA_ID : (devices.selectedFacingMode ?? 'environment')}
          onChange={chooseSide}
        />
      ) : (
        choiceOf('selectedCamera', devices?.videoInputDevices ?? [], t('dialog.selectCamera.label.camera'))
      )}
      {choiceOf(
        'selectedMicrophone',
        devices?.audioInputDevices ?? [],
        t('dialog.selectCamera.label.microphone'),
      )}
    </Form>
  );
}

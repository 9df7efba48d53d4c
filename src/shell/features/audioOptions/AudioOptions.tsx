import { useEffect, useId, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import { dialInNumber } from '../../core/buildProfile.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './audioOptions.css';

const LONGEST_CONNECTING = 10_000;

type Way = 'voip' | 'phone';

/** How the call's sound reaches this person: over the internet, or by telephone. */
export default function AudioOptions({ cancel }: DialogProps) {
  const { feature } = useShell();
  const t = useTexts();
  const panelId = useId();
  const [way, setWay] = useState<Way>('voip');
  const tabs: [Way, string][] = [['voip', t('dialog.audioSettings.button.voip')]];
  if (dialInNumber && feature.getFeature('CALL_IN').isAccessable())
    tabs.push(['phone', t('dialog.audioSettings.button.phone')]);
  useCallEnd(cancel);

  return (
    <>
      <DialogBar title={t('dialog.audioSettings.heading.audioOptions')} onClose={cancel} />
      <Tabs<Way> tabs={tabs} value={way} onChange={setWay} panelId={panelId} />
      <div id={panelId} role="tabpanel" className="audio-options">
        {way === 'voip' ? <OverInternet /> : <ByTelephone />}
      </div>
    </>
  );
}

function OverInternet() {
  const { callControl, sessionControl } = useShell();
  const t = useTexts();
  // After a lost line the member still takes part in the sound, and hears nothing yet.
  const isConnected = useValue(sessionControl.live).audio.isReceiving;
  const [isConnecting, setConnecting] = useState(false);
  if (isConnecting && isConnected) setConnecting(false);

  useEffect(() => {
    if (!isConnecting) return;
    const timer = setTimeout(setConnecting, LONGEST_CONNECTING, false);
    return () => clearTimeout(timer);
  }, [isConnecting]);

  function toggle() {
    if (isConnected) return callControl.disconnectFromAudioCall();
    setConnecting(true);
    callControl.connectToAudioCall();
  }

  return (
    <>
      <DialogContent>
        <h3>{t('dialog.audioSettings.text.voip')}</h3>
        <img src="assets/images/conferenceVOIP.svg" alt="" />
        <p>{t('dialog.audioSettings.text.defaultVoip')}</p>
        {isConnecting && <Loader size="small" />}
        <output>
          {t(
            isConnected
              ? 'dialog.audioSettings.text.youAreCurrentlyConnected'
              : 'dialog.audioSettings.text.youAreCurrentlyNotConnected',
          )}
        </output>
      </DialogContent>
      <DialogActions>
        <DialogButton variant="contained" onClick={toggle}>
          {t(isConnected ? 'dialog.audioSettings.button.disconnect' : 'dialog.audioSettings.button.connect')}
        </DialogButton>
      </DialogActions>
    </>
  );
}

function ByTelephone() {
  const { app, callControl, host, logger } = useShell();
  const t = useTexts();
  const digits = dialInNumber.replaceAll(' ', '');
  const room = String(callControl.getFsRoomNumber());
  const copyable = (shown: string, value: string) => (
    <DialogButton variant="text" onClick={(event) => app.copy(value, event)}>
      {shown}
    </DialogButton>
  );

  return (
    <>
      <DialogContent>
        <h3>{t('dialog.audioSettings.text.callInViaPhone')}</h3>
        <img src="assets/images/conferencePhone.svg" alt="" />
        <p>
          {t('dialog.audioSettings.text.callThisNumber')} {copyable(dialInNumber, digits)}
        </p>
        <p>
          {t('dialog.audioSettings.text.enterPinCode-1')} {copyable(room, room)}{' '}
          {t('dialog.audioSettings.text.enterPinCode-2')}
        </p>
        <p>{t('dialog.audioSettings.text.connectedViaPhone')}</p>
      </DialogContent>
      {host.dial && (
        <DialogActions>
          <DialogButton variant="contained" onClick={() => host.dial?.(digits).catch(logger.error)}>
            {t('views.notifications.service.action.call')}
          </DialogButton>
        </DialogActions>
      )}
    </>
  );
}

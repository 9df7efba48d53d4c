import { useEffect, useId, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { DialogContent } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createRemoteSettings } from './remoteSettings.ts';
import { SenderDevices, SenderQuality } from './SenderTabs.tsx';

import './remoteSettings.css';

/** Whose camera is missing shows nothing, and answers all the same: they can be given another one from here. */
function useAnswer(sender: string): boolean {
  const { broadcasts } = useShell();
  const { getSenderQuality } = useService(createRemoteSettings);
  const [hasAnswered, setAnswered] = useState(false);
  useEffect(() => {
    if (sender) return;
    const forget = broadcasts.on('remoteSettings:senderQuality', () => setAnswered(true));
    getSenderQuality();
    return () => {
      forget();
      setAnswered(false);
    };
  }, [broadcasts, getSenderQuality, sender]);
  return hasAnswered;
}

/** Quality and devices of the member who shows the picture. */
export default function RemoteSettings({ cancel }: DialogProps) {
  const { sessionControl } = useShell();
  const t = useTexts();
  const panelId = useId();
  const [tab, setTab] = useState<'quality' | 'devices'>('quality');
  const { sender, video } = useValue(sessionControl.live);
  const lastSender = useValue(useService(createRemoteSettings).lastSender);
  const isThere = useAnswer(sender) || (sender !== '' && !video.isSending);
  const Panel = tab === 'quality' ? SenderQuality : SenderDevices;
  useCallEnd(cancel);

  return (
    <>
      <DialogBar title={t('dialog.selectRemoteQuality.title')} onClose={cancel} />
      <Tabs
        tabs={[
          ['quality', t('dialog.selectRemoteQuality.title.setQuality')],
          ['devices', t('dialog.remoteSettings.title.setDevices')],
        ]}
        value={tab}
        onChange={(name) => setTab(name)}
        panelId={panelId}
      />
      <div id={panelId} role="tabpanel" className="remote-settings">
        {isThere ? (
          <Panel key={lastSender} />
        ) : (
          <DialogContent>
            <p>{t('dialog.remoteSettings.text.noSender')}</p>
          </DialogContent>
        )}
      </div>
    </>
  );
}

import { useId, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { DialogContent } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { SenderDevices, SenderQuality } from './SenderTabs.tsx';

import './remoteSettings.css';

/** Quality and devices of the member who shows the picture. */
export default function RemoteSettings({ cancel }: DialogProps) {
  const { sessionControl } = useShell();
  const t = useTexts();
  const panelId = useId();
  const [tab, setTab] = useState<'quality' | 'devices'>('quality');
  const { sender, video } = useValue(sessionControl.live);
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
        {sender && !video.isSending ? (
          <Panel key={sender} />
        ) : (
          <DialogContent>
            <p>{t('dialog.remoteSettings.text.noSender')}</p>
          </DialogContent>
        )}
      </div>
    </>
  );
}

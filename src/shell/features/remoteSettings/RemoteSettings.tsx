import { useId, useState } from 'react';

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

/** Quality and devices of the member who shows the picture. */
export default function RemoteSettings({ cancel }: DialogProps) {
  const { sessionControl } = useShell();
  const t = useTexts();
  const panelId = useId();
  const [tab, setTab] = useState<'quality' | 'devices'>('quality');
  const { video } = useValue(sessionControl.live);
  const lastSender = useValue(useService(createRemoteSettings).lastSender);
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
        {video.isSending ? (
          <DialogContent>
            <p>{t('dialog.remoteSettings.text.noSender')}</p>
          </DialogContent>
        ) : (
          // A sender whose picture goes still answers, and what is chosen here stays.
          <Panel key={lastSender} />
        )}
      </div>
    </>
  );
}

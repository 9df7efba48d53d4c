import { useEffect, useEffectEvent, useId, useState } from 'react';

import type { Unchecked } from '../../../protocol/contract.ts';
import type { ProblemReport } from '../../../protocol/problemReports.ts';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { InformationMenu } from './InformationMenu.tsx';
import { LicenseNotices } from './LicenseNotices.tsx';
import { ReportView } from './ReportView.tsx';
import { ServerAddress } from './ServerAddress.tsx';
import { readStoredReport } from './storedReport.ts';
import { UpdateConfiguration } from './UpdateConfiguration.tsx';

import './information.css';

type View = 'information' | 'licenses';

/** What support asks for. Given a stored report as `data`, it only shows that. */
export default function InformationCenter({
  locals,
  close,
}: DialogProps<{ data?: Unchecked<ProblemReport> | null }>) {
  const { logger, platform, report, storage, toast } = useShell();
  const t = useTexts();
  const panelId = useId();
  const [stored] = useState(() => (locals.data ? readStoredReport(locals.data) : null));
  const [current, setCurrent] = useState(stored);
  const [view, setView] = useState<View>('information');
  const [isDeveloping, setDeveloping] = useState(storage.data.developmentMode);

  const open = useEffectEvent(() => {
    if (stored) return;
    // Nobody reads long lists on glasses: there the feature only sends them.
    if (platform.vuzix) {
      void report.send();
      return close();
    }
    report.get().then(setCurrent, (error) => {
      logger.error('Information-Center: ', error);
      toast.show({ text: 'general.label.error', type: 'error' });
      close();
    });
  });
  useEffect(() => open(), []);

  const title = t(`feature.title.${stored ? 'problem_report' : 'information_center'}`);
  const tabs: [View, string][] = [
    ['information', title],
    ['licenses', t('admin.licenseInformation.thirdPartyLicenses')],
  ];
  const tools = !stored && current && (
    <InformationMenu isDeveloping={isDeveloping} onDeveloping={setDeveloping} onClose={close} />
  );
  return (
    <DialogFrame title={title} onClose={close} tools={tools}>
      <div className="information">
        <Tabs<View> tabs={tabs} value={view} onChange={setView} panelId={panelId} />
        <div id={panelId} role="tabpanel" aria-label={Object.fromEntries(tabs)[view]}>
          {view === 'licenses' && <LicenseNotices />}
          {view === 'information' && !current && <Loader size="big" />}
          {view === 'information' && current && (
            <ReportView
              report={current}
              isDeveloping={isDeveloping}
              isStored={stored !== null}
              address={!stored && <ServerAddress />}
              updates={!stored && <UpdateConfiguration report={current} />}
            />
          )}
        </div>
      </div>
    </DialogFrame>
  );
}

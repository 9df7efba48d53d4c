import { useState } from 'react';

import type { ProblemReport } from '../../../protocol/problemReports.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

const ConfigChange = lazyPart(() => import('../../frame/status/ConfigChange.tsx'));

/** Where the phone apps get newer pages from. */
export function UpdateConfiguration({ report }: { report: ProblemReport }) {
  const { dialogs, logger, storage, toast, versionControl } = useShell();
  const t = useTexts();
  const [hasOwnPath, setOwnPath] = useState(Boolean(storage.data.autoUpdatePath));
  if (!report.versionInformation.chcp || !report.autoUpdateEnabled) return null;

  const look = () => setOwnPath(Boolean(storage.data.autoUpdatePath));
  const change = () => {
    const options = { fullscreen: true, multiple: true };
    dialogs.show(ConfigChange, {}, options).then(look, look);
  };
  async function restore() {
    storage.remove('autoUpdatePath');
    look();
    try {
      await versionControl.updateApp();
      logger.log('Information-Center: Restored update configuration.');
      toast.show({ text: 'dialog.change.config.restored', type: 'success' });
    } catch (error) {
      logger.error('Information-Center: Failed restoring update configuration.', error);
      toast.show({ text: 'general.label.error', type: 'error' });
    }
  }

  return (
    <div className="update-buttons">
      <button type="button" className="button" onClick={change}>
        {t('dialog.change.config.title')}
      </button>
      {hasOwnPath && (
        <button type="button" className="button" onClick={() => void restore()}>
          {t('dialog.change.config.restore')}
        </button>
      )}
    </div>
  );
}

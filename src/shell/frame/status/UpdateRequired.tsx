import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { updateFor } from './appDownloads.ts';
import { Downloads } from './Downloads.tsx';
import { StatusPage } from './StatusPage.tsx';

export default function UpdateRequired() {
  const { platform, storage } = useShell();
  const t = useTexts();
  return (
    <StatusPage icon="action:update" title={t('feature.title.update_required')}>
      <p>{t('views.updateRequired.text.pleaseDownloadLatestVersion')}</p>
      <Downloads entries={updateFor(storage.app, platform)} isEmphasised />
      <p>{t('views.updateRequired.text.pleaseContactTechnicalSupport')}</p>
    </StatusPage>
  );
}

import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { updateFor } from './appDownloads.ts';
import { Downloads } from './Downloads.tsx';

export default function UpdateRequired() {
  const { app, platform, storage } = useShell();
  const t = useTexts();
  const downloads = updateFor(storage.app, platform);
  return (
    <StatusPage
      icon="action:update"
      title={t('feature.title.update_required')}
      text={t('views.updateRequired.text.pleaseDownloadLatestVersion')}
      waysOut={
        downloads.length > 0 ? (
          <Downloads entries={downloads} isEmphasised />
        ) : (
          <WayOut onClick={() => app.reload()}>
            {t('views.otherInstanceLoggedIn.button.reloadApplication')}
          </WayOut>
        )
      }
      footnote={t('views.updateRequired.text.pleaseContactTechnicalSupport')}
    />
  );
}

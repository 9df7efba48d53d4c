import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { updateFor } from './appDownloads.ts';
import { Downloads } from './Downloads.tsx';

export default function UpdateRequired() {
  const { app, platform, storage } = useShell();
  const t = useTexts();
  const downloads = updateFor(storage.app, platform);
  const isInBrowser = !platform.isPhoneApp && !platform.desktopApp && !platform.vuzix;
  return (
    <StatusPage
      icon="action:update"
      title={t('feature.title.update_required')}
      text={t('views.updateRequired.text.pleaseDownloadLatestVersion')}
      waysOut={
        <>
          {/* A browser gets the newer pages by itself. */}
          {(isInBrowser || downloads.length === 0) && (
            <WayOut onClick={() => app.reload()}>
              {t('views.otherInstanceLoggedIn.button.reloadApplication')}
            </WayOut>
          )}
          <Downloads entries={downloads} isEmphasised={!isInBrowser} />
        </>
      }
      footnote={t('views.updateRequired.text.pleaseContactTechnicalSupport')}
    />
  );
}

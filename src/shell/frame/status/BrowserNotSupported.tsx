/*
 * Explains that the browser is not supported and offers what helps on the device at hand. A
 * desktop gets the link that starts the app, the browsers and any desktop downloads. A mobile
 * device gets the app downloads, or a single browser if the build has no mobile app.
 */
import { StatusPage } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { appDownloads, browserDownloads } from './appDownloads.ts';
import { Downloads } from './Downloads.tsx';

export default function BrowserNotSupported() {
  const { intent, platform, storage } = useShell();
  const t = useTexts();
  const { desktop, android, ios } = appDownloads(storage.app);
  const isMobile = platform.iOS || platform.android;
  // A desktop passes even with no desktop download. A mobile device needs at least one Android or
  // iOS entry: with 0 + 0 this is false, and the start link and the "already installed" line
  // disappear too.
  const hasApp = !isMobile || android.length + ios.length > 0;
  const browsers = browserDownloads(storage.app.browsers);
  // The text keys are put together here, so a search for a full key won't find its use.
  const say = (key: string) => <p>{t(`views.browserNotSupported.text.${key}`)}</p>;

  return (
    <StatusPage
      icon="public_off"
      title={t('state.title.browserNotSupported')}
      waysOut={
        hasApp && (
          <a className="button" href={intent.getIntentUrl()} vuzix-focus="true">
            {t('app.label.start')}
          </a>
        )
      }
      footnote={t('views.browserNotSupported.text.pleaseContactTechnicalSupport')}
    >
      {!hasApp ? (
        <>
          {say('pleaseUseASupportedBrowser')}
          <Downloads entries={browsers.slice(0, 1)} />
        </>
      ) : isMobile ? (
        <>
          {say('pleaseUseMobileApp')}
          {!platform.vuzix && (
            <>
              <Downloads entries={android} isEmphasised={platform.androidApp} />
              <Downloads entries={ios} />
            </>
          )}
        </>
      ) : (
        <>
          {say('pleaseUseASupportedBrowser')}
          <Downloads entries={browsers} />
          {desktop.length > 0 && (
            <>
              {say('useDesktopVersion')}
              {say('pleaseDownloadDesktopVersion')}
              <Downloads entries={desktop} />
            </>
          )}
        </>
      )}
      {hasApp && <p>{t('app.label.alreadyInstalled')}</p>}
    </StatusPage>
  );
}

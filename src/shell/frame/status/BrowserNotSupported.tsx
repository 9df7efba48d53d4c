import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { appDownloads, browsers } from './appDownloads.ts';
import { Downloads } from './Downloads.tsx';
import { StatusPage } from './StatusPage.tsx';

export default function BrowserNotSupported() {
  const { intent, platform, storage } = useShell();
  const t = useTexts();
  const { desktop, android, ios } = appDownloads(storage.app);
  const isMobile = platform.iOS || platform.android;
  const say = (key: string) => <p>{t(`views.browserNotSupported.text.${key}`)}</p>;

  return (
    <StatusPage icon="public_off" title={t('state.title.browserNotSupported')}>
      {isMobile ? (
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
      <p>{t('app.label.alreadyInstalled')}</p>
      <a className="button" href={intent.getIntentUrl()} vuzix-focus="true">
        {t('app.label.start')}
      </a>
      {say('pleaseContactTechnicalSupport')}
    </StatusPage>
  );
}

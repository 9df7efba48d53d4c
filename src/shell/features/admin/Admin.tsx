import { Icon } from '../../../ui/Icon.tsx';
import { useTexts } from '../../core/useTexts.ts';
import { TopBar } from '../../frame/bars/TopBar.tsx';
import { OfflineNotice } from '../../frame/hosts/OfflineNotice.tsx';
import { useSignOut } from '../../frame/navigation/useSignOut.ts';
import { AnnouncementAdmin } from '../announcements/AnnouncementAdmin.tsx';

export default function Admin() {
  const t = useTexts();
  const signOut = useSignOut();
  return (
    <div className="shell">
      <OfflineNotice fixed />
      <TopBar>
        <button type="button" className="bar-button" onClick={signOut}>
          <Icon name="action:logout" />
          {t('views.shell.button.logout')}
        </button>
      </TopBar>
      <main id="shell-child-ui-view">
        <h1 className="visually-hidden">{t('feature.title.administration')}</h1>
        <AnnouncementAdmin />
      </main>
    </div>
  );
}

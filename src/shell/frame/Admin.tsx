import { useShell } from '../core/useShell.ts';
import { OfflineNotice } from './OfflineNotice.tsx';
import { TopBar } from './TopBar.tsx';
import { useTexts } from './useTexts.ts';

export default function Admin() {
  const { auth } = useShell();
  const t = useTexts();
  return (
    <div className="shell">
      <OfflineNotice fixed />
      <TopBar />
      <main id="shell-child-ui-view">
        <section className="card status-page">
          <h1>{t('feature.title.administration')}</h1>
          <p>{auth.getCurrentUser().name}</p>
        </section>
      </main>
    </div>
  );
}

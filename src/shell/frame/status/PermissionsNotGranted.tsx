import { useTexts } from '../useTexts.ts';
import { StatusPage } from './StatusPage.tsx';

export default function PermissionsNotGranted() {
  const t = useTexts();
  return (
    <StatusPage icon="action:lock" title={t('feature.title.permissions_not_granted')}>
      <p>{t('feature.description.permissions_not_granted')}</p>
    </StatusPage>
  );
}

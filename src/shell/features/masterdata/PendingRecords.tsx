import { ListNotice } from '../../../ui/ListNotice.tsx';
import type { Records } from '../../components/records/useRecords.ts';
import { useTexts } from '../../core/useTexts.ts';

/** In the place of a part of a form that needs records from the server. */
export function PendingRecords({ records, retry }: Pick<Records<unknown>, 'records' | 'retry'>) {
  const t = useTexts();
  if (records !== 'failed') return <ListNotice text={t('general.label.loading')} />;
  return <ListNotice icon="cloud_off" text={t('general.label.systemNotReachable')} onRetry={retry} />;
}

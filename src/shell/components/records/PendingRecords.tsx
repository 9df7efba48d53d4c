import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import type { Records } from './useRecords.ts';

type PendingRecordsProps = Pick<Records<unknown>, 'records'> &
  Partial<Pick<Records<unknown>, 'isRefused' | 'retry'>>;

/** Stands in place of content that needs records from the server, while they are on their way or after that failed. */
export function PendingRecords({ records, isRefused, retry }: PendingRecordsProps) {
  const t = useTexts();
  if (records !== 'failed') return <ListNotice text={t('general.label.loading')} />;
  if (isRefused) return <ListNotice icon="lock" text={t('general.label.error.forbidden')} />;
  return <ListNotice icon="cloud_off" text={t('general.label.systemNotReachable')} onRetry={retry} />;
}

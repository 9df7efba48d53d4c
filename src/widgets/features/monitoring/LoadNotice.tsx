import { useValue } from '../../../ui/hooks/useValue.ts';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useService, useTexts } from '../../app/useWidgets.ts';
import { createMonitoringActions, type Load } from './monitoringActions.ts';

/** What is shown may be old or missing, for one of these failed: with a way to try again. */
export function LoadNotice({ loads }: { loads: readonly Load[] }) {
  const t = useTexts();
  const actions = useService(createMonitoringActions);
  const states = useValue(actions.loads);
  // It stays while one of them is asked again, as the dashboard does every few seconds.
  const failed = loads.filter((load) => states[load] === 'failed' || states[load] === 'again');
  if (failed.length === 0) return null;
  const retry = () => {
    for (const load of failed) void actions[load]();
  };
  return <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={retry} />;
}

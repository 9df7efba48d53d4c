import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { StatusPage } from './StatusPage.tsx';

/** The client could not start. */
export default function ErrorPage() {
  return (
    <main className="shell">
      <ErrorCard />
    </main>
  );
}

/** Also stands in the place of a page that broke. */
export function ErrorCard() {
  const { app, report, router } = useShell();
  const t = useTexts();
  const error = router.current.get()?.params.error;
  return (
    <StatusPage icon="alert:error" title={t('feature.title.error')}>
      <p>{t('feature.description.error')}</p>
      {Boolean(error) && (
        <details>
          <summary>Details</summary>
          <pre>{describe(error)}</pre>
        </details>
      )}
      <button type="button" className="button is-primary" onClick={() => app.reload()} vuzix-focus="true">
        {t('views.otherInstanceLoggedIn.button.reloadApplication')}
      </button>
      <button type="button" className="button" onClick={() => void report.send()} vuzix-focus="true">
        {t('feature.title.problem_report')}
      </button>
    </StatusPage>
  );
}

function describe(error: unknown): string {
  if (error instanceof Error) return `${error.name}: ${error.message}`;
  return typeof error === 'string' ? error : JSON.stringify(error, null, 2);
}

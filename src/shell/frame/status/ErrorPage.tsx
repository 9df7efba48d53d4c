/*
 * Shows that something went wrong, with a reload and a problem report as ways out. The page only
 * adds the `main` element around the card, so the card can also be used inside a frame that has
 * its own. The error itself comes from the current route's parameters, and without one the details
 * are left out.
 */
import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

/** The client could not start. */
export default function ErrorPage() {
  return (
    <main className="shell">
      <ErrorCard />
    </main>
  );
}

/** The notice of an error. It also stands in the place of a page that broke. */
export function ErrorCard() {
  const { app, report, router } = useShell();
  const t = useTexts();
  const error = router.current.get()?.params.error;
  return (
    <StatusPage
      icon="alert:error"
      title={t('feature.title.error')}
      text={t('feature.description.error')}
      waysOut={
        <>
          <WayOut onClick={() => app.reload()}>
            {t('views.otherInstanceLoggedIn.button.reloadApplication')}
          </WayOut>
          <WayOut isPrimary={false} onClick={() => void report.send()}>
            {t('feature.title.problem_report')}
          </WayOut>
        </>
      }
    >
      {Boolean(error) && (
        <details>
          <summary>Details</summary>
          <pre>{describe(error)}</pre>
        </details>
      )}
    </StatusPage>
  );
}

/**
 * Errors are handled first because JSON.stringify would turn a plain one into `{}`: its name and
 * message are not enumerable. A TypeError with the message "x" becomes "TypeError: x".
 */
function describe(error: unknown): string {
  if (error instanceof Error) return `${error.name}: ${error.message}`;
  return typeof error === 'string' ? error : JSON.stringify(error, null, 2);
}

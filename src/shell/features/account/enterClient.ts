import type { Shell } from '../../core/shell.ts';
import { ownLanguage } from '../../core/texts/ownLanguage.ts';

type Needs = Pick<Shell, 'app' | 'auth' | 'feature' | 'platform' | 'router' | 'storage'>;

/** Brings a person who has signed in to their own language, and back to the page from which they came. */
export async function enterClient(shell: Needs): Promise<void> {
  const { app, auth, feature, router } = shell;
  // Administrators are on their way to a page of their own.
  if (auth.isAdmin()) return;
  const { _id } = auth.getCurrentUser();
  app.setLanguage(ownLanguage(shell));
  // The page to go back to may need a feature of their team.
  await feature.get({ force: true });
  // They may have chosen a page by themselves, which is still on its way.
  await router.settled();
  // If they have signed out again, the next person may be typing on the sign-in page.
  const isWaiting = ['login', 'QR_CODE_SCANNER'].includes(router.current.get()?.name ?? '');
  if (isWaiting && auth.getCurrentUser()._id === _id) feature.previous();
}

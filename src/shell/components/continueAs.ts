import { isAgreed } from '../core/overlays/question.ts';
import type { Shell } from '../core/shell.ts';
import { leave, withLoss } from './leave.ts';

type Needs = Pick<Shell, 'auth' | 'dialogs' | 'http' | 'keptWork' | 'logger' | 'texts'>;

/**
 * Goes on with a token that came from elsewhere. Anybody can write one into a link, and whatever is done with it lands
 * in its account: unless it `isAwaited`, the person is asked. Who was signed in here until then is signed out.
 */
export async function continueAs(shell: Needs, token: string, isAwaited: boolean): Promise<void> {
  const { auth, dialogs, http, keptWork, texts } = shell;
  const ask = () => http.call('GET /api/users/me', { trialToken: token });
  const { _id, name, email } = await http.insist(ask, { isDispensable: true });
  if (!_id || _id === auth.getCurrentUser()._id) return;
  if (!isAwaited) {
    await keptWork.ready;
    const question = {
      title: texts.t('views.continueAs.title', { name }),
      text: await withLoss(texts.t('views.continueAs.text', { email }), shell),
      ok: texts.t('general.button.yes'),
      cancel: texts.t('general.button.no'),
    };
    if (!(await isAgreed(dialogs, question))) return;
  }
  if (auth.isLoggedIn()) {
    await leave(shell, { stays: true, sso: isAwaited });
    // Other tabs forget the former sign-in, too, and must not forget the new one with it.
    await auth.whenSignedOut();
  }
  await auth.setAuthToken(token);
}

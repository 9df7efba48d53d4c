import { deliver } from '../../../../shared/requests/deliver.ts';
import { statusOf } from '../../../../shared/requests/RequestError.ts';
import { holds } from '../../../../shared/rules/versions.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import type { ProfileDraft } from './profileRules.ts';

type Needs = Pick<
  Shell,
  'app' | 'auth' | 'dialogs' | 'http' | 'line' | 'ofSignIn' | 'rcMessenger' | 'router' | 'texts'
>;

const agreesToSignInAgain = ({ dialogs, texts: { t } }: Needs) =>
  isAgreed(dialogs, {
    title: t('views.profile.text.sureToPerformChanges'),
    text: t('views.profile.text.needToRelogin'),
    cancel: t('general.button.cancel'),
    ok: t('general.button.save'),
  });

/**
 * Saves what was checked before. A new password ends this sign-in. Rejects with the server's refusal. `lostPassword` is
 * the new one of an earlier try whose answer got lost. `life` is that of the form.
 */
export async function saveProfile(
  shell: Needs,
  { name, language, password }: ProfileDraft,
  lostPassword?: string,
  life?: AbortSignal,
): Promise<'saved' | 'signed out' | 'unchanged'> {
  const { app, auth, http, line, ofSignIn, rcMessenger, router } = shell;
  if (password && !(await agreesToSignInAgain(shell))) return 'unchanged';

  const record = { _id: auth.getCurrentUser()._id, name: name.trim(), language };
  const send = (oldPassword?: string) =>
    http.call('PUT /api/users/me', {
      body: { ...record, ...(password && { oldPassword, newPassword: password.new }) },
    });
  const isStored = async (signal: AbortSignal) =>
    holds(await http.call('GET /api/users/me', { signal }), record);
  try {
    // Whether a password is stored, nobody can ask.
    await (password ? send(password.old) : deliver(() => send(), { line, signal: life, find: isStored }));
  } catch (error) {
    const isRefused = statusOf(error) === 403;
    if (!isRefused || !password || password.new !== lostPassword) throw error;
    // The password may be the new one already.
    await send(password.new);
  }
  // Somebody else may have signed in meanwhile.
  if (auth.getCurrentUser()._id !== record._id) return 'saved';

  app.setLanguage({ code: language });
  rcMessenger.send('communication:updateuser', { user: record });
  auth.setCurrentUser({ ...auth.getCurrentUser(), name: record.name, language });
  if (password) {
    await auth.logout();
    void router.go('login');
  }
  // A dialog's own toast ends with the sign-in.
  ofSignIn().toast.show({ text: 'views.profile.text.profileUpdated', type: 'success' });
  return password ? 'signed out' : 'saved';
}

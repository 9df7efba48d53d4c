import { useEffect, useRef, useState, type FormEvent } from 'react';

import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { looksLikeEmail } from './looksLikeEmail.ts';
import { PasswordField } from './PasswordField.tsx';
import { SignInOptions } from './SignInOptions.tsx';
import { judgeRefusal, timeLeft } from './signInRefusal.ts';
import { useSignInBlock } from './useSignInBlock.ts';

/** On a phone the keyboard stays for the next try, and leaves little room below the password. */
const bringInSight = (reason: HTMLElement | null) => reason?.scrollIntoView({ block: 'nearest' });

/**
 * Signing in with e-mail and password. Who signed in is told by `AUTH:USER_LOGGED_IN`; until they have entered, the form
 * stays busy.
 */
export function SignInForm({ isEntering }: { isEntering: boolean }) {
  const { auth, toast } = useShell();
  const t = useTexts();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [isEdited, setEdited] = useState({ email: false, password: false });
  const [isSigningIn, setSigningIn] = useState(false);
  const [refusal, setRefusal] = useState('');
  const form = useRef<HTMLFormElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  const { secondsLeft, start: startBlock } = useSignInBlock(email);

  // Enter signs in also when no field has the focus, unless a button has it.
  useEffect(() => {
    const press = ({ key, target }: KeyboardEvent) => {
      if (key === 'Enter' && target instanceof Element && target.matches('body, main')) {
        form.current?.requestSubmit();
      }
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, []);

  const signIn = async (event: FormEvent) => {
    event.preventDefault();
    if (isSigningIn || isEntering || secondsLeft > 0) return;
    if (!looksLikeEmail(email) || !password) {
      setEdited({ email: true, password: true });
      toast.show({ text: 'views.login.error.requiredFields', type: 'error' });
      return;
    }
    toast.hide();
    setRefusal('');
    setSigningIn(true);
    const focused = document.activeElement;
    try {
      await auth.login({ email, password });
      if (!auth.isLoggedIn()) throw new Error('This account is not for people.');
    } catch (error) {
      const { text, blockTime } = judgeRefusal(error);
      setRefusal(text ?? '');
      if (blockTime) startBlock(blockTime);
      // On a slow line somebody may be correcting what they sent by now.
      const typed = new FormData(form.current ?? undefined);
      const isAsSent = typed.get('email') === email && typed.get('password') === password;
      if (!isAsSent || document.activeElement !== focused) return;
      passwordField.current?.focus();
      passwordField.current?.select();
    } finally {
      setSigningIn(false);
    }
  };

  // The address or the password is wrong, and the server does not say which.
  const isMismatch = refusal === 'views.login.error.credentialsNotFound';
  const emailFault =
    isEdited.email && !looksLikeEmail(email)
      ? t(email ? 'general.user.error.invalidEmailFormat' : 'views.login.error.required')
      : '';
  const passwordFault = isEdited.password && !password ? t('views.login.error.required') : '';

  return (
    <form ref={form} className="account-form" noValidate onSubmit={(event) => void signIn(event)}>
      <StyledTextField
        label={t('views.login.label.email')}
        type="email"
        name="email"
        autoComplete="username"
        autoFocus
        required
        fullWidth
        value={email}
        onChange={(event) => setEmail(event.target.value)}
        onBlur={() => setEdited((edited) => ({ ...edited, email: edited.email || email !== '' }))}
        error={isMismatch || emailFault !== ''}
        helperText={emailFault}
      />
      <PasswordField
        label={t('views.login.label.password')}
        name="password"
        autoComplete="current-password"
        required
        fullWidth
        value={password}
        onChange={(event) => {
          setPassword(event.target.value);
          setEdited((edited) => ({ ...edited, password: true }));
        }}
        error={isMismatch || passwordFault !== ''}
        helperText={passwordFault}
        inputRef={passwordField}
      />
      {refusal && (
        <p ref={bringInSight} role="alert" className="account-error">
          {t(refusal)}
        </p>
      )}
      <SignInOptions email={email} />
      <button
        type="submit"
        className="button is-primary"
        disabled={secondsLeft > 0}
        aria-busy={isSigningIn || isEntering}
      >
        {t('views.login.button.login')}
      </button>
      <output className="account-error">
        {secondsLeft > 0 && (
          <span ref={bringInSight}>
            {t('views.login.error.accountBlocked', {
              time: timeLeft(secondsLeft, t('views.login.error.accountBlockedTexts').split(',')),
            })}
          </span>
        )}
      </output>
    </form>
  );
}

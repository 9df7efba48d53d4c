import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import { useRef, useState } from 'react';
import type { FormEvent } from 'react';

import { Icon } from '../../ui/Icon.tsx';
import { StyledTextField } from '../../ui/StyledTextField.tsx';
import { useShell } from '../core/useShell.ts';
import { judgeRefusal, timeLeft } from './signInRefusal.ts';
import { Themed } from './Themed.tsx';
import { useSignInBlock } from './useSignInBlock.ts';
import { useTexts } from './useTexts.ts';

const looksLikeEmail = (text: string) => /^[^\s@]+@[^\s@]+$/.test(text);

export default function Login() {
  const { app, auth, feature, platform, router, storage, toast } = useShell();
  const t = useTexts();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [isEdited, setEdited] = useState({ email: false, password: false });
  const [isPasswordVisible, setPasswordVisible] = useState(false);
  const [isSigningIn, setSigningIn] = useState(false);
  const passwordField = useRef<HTMLInputElement>(null);
  const { secondsLeft, start: startBlock } = useSignInBlock(email);

  const enter = () => {
    if (!auth.isLoggedIn())
      return toast.show({ text: 'views.login.error.authentificationFailed', type: 'error' });
    if (auth.getRole() === 'admin') return router.go('ADMIN');
    const { language } = auth.getCurrentUser();
    app.setLanguage(language && !platform.hmt1 ? { code: language } : undefined);
    return feature.previous();
  };

  const refuse = (error: unknown) => {
    const refusal = judgeRefusal(error);
    if (refusal && 'blockTime' in refusal) startBlock(refusal.blockTime);
    else if (refusal) toast.show({ text: refusal.text, type: 'error' });
    passwordField.current?.focus();
    passwordField.current?.select();
  };

  const signIn = async (event: FormEvent) => {
    event.preventDefault();
    if (isSigningIn || secondsLeft > 0) return;
    if (!looksLikeEmail(email) || !password) {
      setEdited({ email: true, password: true });
      toast.show({ text: 'views.login.error.requiredFields', type: 'error' });
      return;
    }
    toast.hide();
    setSigningIn(true);
    try {
      await auth.login({ email, password });
      enter();
    } catch (error) {
      refuse(error);
    } finally {
      setSigningIn(false);
    }
  };

  const emailFault =
    isEdited.email && !looksLikeEmail(email)
      ? t(email ? 'general.user.error.invalidEmailFormat' : 'views.login.error.required')
      : '';
  const passwordFault = isEdited.password && !password ? t('views.login.error.required') : '';

  return (
    <Themed>
      <form className="card login" noValidate onSubmit={(event) => void signIn(event)}>
        <h1>{t('state.title.login')}</h1>
        <p>{t('state.subtitle.login')}</p>
        <StyledTextField
          label={t('views.login.label.email')}
          type="email"
          name="email"
          autoComplete="username"
          autoFocus
          required
          fullWidth
          value={email}
          onChange={(event) => setEmail(event.target.value.trim())}
          onBlur={() => setEdited((edited) => ({ ...edited, email: edited.email || email !== '' }))}
          error={emailFault !== ''}
          helperText={emailFault}
        />
        <StyledTextField
          label={t('views.login.label.password')}
          type={isPasswordVisible ? 'text' : 'password'}
          name="password"
          autoComplete="current-password"
          required
          fullWidth
          value={password}
          onChange={(event) => {
            setPassword(event.target.value);
            setEdited((edited) => ({ ...edited, password: true }));
          }}
          error={passwordFault !== ''}
          helperText={passwordFault}
          inputRef={passwordField}
          slotProps={{
            input: {
              endAdornment: (
                <InputAdornment position="end">
                  <IconButton
                    size="large"
                    edge="end"
                    tabIndex={-1}
                    aria-label={t('views.login.label.showPassword')}
                    aria-pressed={isPasswordVisible}
                    onClick={() => setPasswordVisible(!isPasswordVisible)}
                  >
                    <Icon name={isPasswordVisible ? 'action:visibility_off' : 'action:visibility'} />
                  </IconButton>
                </InputAdornment>
              ),
            },
          }}
        />
        <button
          type="submit"
          className="button is-primary"
          disabled={secondsLeft > 0}
          aria-busy={isSigningIn}
        >
          {t('views.login.button.login')}
        </button>
        <output className="login-hint">
          {secondsLeft > 0 && (
            <span>
              {t('views.login.error.accountBlocked', {
                time: timeLeft(secondsLeft, t('views.login.error.accountBlockedTexts').split(',')),
              })}
            </span>
          )}
          {storage.states.hostnameMissmatch && <span>{t('general.label.hostnameMissmatch')}</span>}
        </output>
      </form>
    </Themed>
  );
}

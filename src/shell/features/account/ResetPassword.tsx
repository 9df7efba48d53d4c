import { useEffect, useState, type FormEvent } from 'react';

import { RequestError, isAnswer } from '../../../shared/requests/RequestError.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Themed } from '../../components/Themed.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { looksLikeEmail } from './looksLikeEmail.ts';

import './account.css';

type Progress = 'asking' | 'sending' | 'success' | 'tooMany' | 'error';

/** A new password by e-mail: asked for here, and confirmed by the link that the e-mail brings back here. */
export default function ResetPassword() {
  const { router } = useShell();
  const t = useTexts();
  // The link of the e-mail may come while this page still shows.
  const { email, token } = useValue(router.current)?.params ?? {};
  return (
    <Themed>
      <section className="card account-page">
        <h1>{t('feature.title.reset_password')}</h1>
        {token ? <Confirmation token={String(token)} /> : <Request givenEmail={String(email ?? '')} />}
      </section>
    </Themed>
  );
}

function Request({ givenEmail }: { givenEmail: string }) {
  const { feature, http, logger, toast } = useShell();
  const t = useTexts();
  const [email, setEmail] = useState(givenEmail);
  const [progress, setProgress] = useState<Progress>('asking');

  const send = async (event: FormEvent) => {
    event.preventDefault();
    if (progress === 'sending') return;
    if (!looksLikeEmail(email))
      return void toast.show({ text: 'views.login.error.requiredFields', type: 'error' });
    setProgress('sending');
    try {
      await http.call('POST /auth/local/reset', { body: { email } });
      setProgress('success');
    } catch (error) {
      logger.error(error);
      setProgress(error instanceof RequestError && error.status === 429 ? 'tooMany' : 'error');
    }
  };

  const isSent = progress === 'success';
  return (
    <>
      {!isSent && <p>{t('feature.description.reset_password')}</p>}
      <form className="account-form" noValidate onSubmit={(event) => void send(event)}>
        {!isSent && (
          <StyledTextField
            label={t('general.user.label.email')}
            type="email"
            name="email"
            autoComplete="username"
            autoFocus
            required
            fullWidth
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
        )}
        <Answer progress={progress} success="success" error="error" />
        <div className="account-actions">
          <button type="button" className="button" onClick={() => feature.open('LOGIN')}>
            {t('general.button.back')}
          </button>
          {!isSent && (
            <button type="submit" className="button is-primary" aria-busy={progress === 'sending'}>
              {t('general.button.reset')}
            </button>
          )}
        </div>
      </form>
    </>
  );
}

function Confirmation({ token }: { token: string }) {
  const { feature, http, logger } = useShell();
  const t = useTexts();
  const [progress, setProgress] = useState<Progress>('sending');

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    // Without an answer nobody knows whether the link is still good. A server that fails at it would go on failing.
    const confirm = () => http.call('GET /auth/local/reset/:token', { token, mayBePage: true });
    http.insist(confirm, { signal, isFinal: isAnswer }).then(
      () => setProgress('success'),
      (error) => {
        if (signal.aborted) return;
        logger.error(error);
        setProgress('error');
      },
    );
    return () => life.abort();
  }, [http, logger, token]);

  return (
    <div className="account-form">
      {progress === 'sending' && <Loader size="medium" />}
      <Answer progress={progress} success="success_token" error="error_token" />
      <button type="button" className="button is-primary" onClick={() => feature.open('LOGIN')}>
        {t('feature.title.login')}
      </button>
    </div>
  );
}

/** What became of it, once the server has said so. */
function Answer({ progress, success, error }: { progress: Progress; success: string; error: string }) {
  const t = useTexts();
  return (
    <output className={progress === 'error' ? 'account-error' : undefined}>
      {progress === 'success' && t(`views.reset_password.label.${success}`)}
      {progress === 'tooMany' && t('views.reset_password.label.tooMany')}
      {progress === 'error' && t(`views.reset_password.label.${error}`)}
    </output>
  );
}

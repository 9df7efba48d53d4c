import { useEffect, useState } from 'react';

import type { SsoProvider } from '../../../protocol/user.ts';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Themed } from '../../components/Themed.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { enterClient } from './enterClient.ts';
import { SignInForm } from './SignInForm.tsx';
import { judgeRefusal } from './signInRefusal.ts';
import { useProviders } from './useProviders.ts';

import './account.css';

/** Signing in with a password or at a provider. */
export default function Login() {
  const shell = useShell();
  const { auth, broadcasts, feature, storage, toast } = shell;
  const t = useTexts();
  const providers = useProviders();
  const [isEntering, setEntering] = useState(false);

  // Not only after a press here: a sign-in that was kept while offline may be confirmed while this page shows.
  useEffect(
    () =>
      broadcasts.on('AUTH:USER_LOGGED_IN', () => {
        setEntering(true);
        void enterClient(shell).finally(() => setEntering(false));
      }),
    [broadcasts, shell],
  );

  const signInWith = async ({ name, type }: SsoProvider) => {
    // In a browser the page is left, and its next start returns to where the person came from.
    const { feature: id, params, url } = feature.getPrevious();
    if (id) storage.set('previousFeature', { feature: id, params, url, time: Date.now() });
    try {
      await auth.ssoLogin(name, type, t('general.button.cancel'));
    } catch (error) {
      const { text } = judgeRefusal(error);
      if (text) toast.show({ text, type: 'error' });
    }
  };

  const choice = (provider: SsoProvider, look = 'button') => (
    <button
      key={`${provider.type} ${provider.name}`}
      type="button"
      className={look}
      onClick={() => void signInWith(provider)}
    >
      {provider.readableName}
    </button>
  );
  return (
    <Themed>
      <section className="card account-page">
        <h1>{t('state.title.login')}</h1>
        <p>{t('state.subtitle.login')}</p>
        {!providers && <Loader size="medium" />}
        {providers &&
          (providers.main ? (
            choice(providers.main, 'button is-primary')
          ) : (
            <SignInForm isEntering={isEntering} />
          ))}
        {storage.states.hostnameMissmatch && (
          <p className="account-error">{t('general.label.hostnameMissmatch')}</p>
        )}
        {providers && providers.others.length > 0 && (
          <>
            <p className="sign-in-or">{t('views.login.label.or')}</p>
            {providers.others.map((provider) => choice(provider))}
          </>
        )}
      </section>
    </Themed>
  );
}

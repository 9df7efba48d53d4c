import { Icon } from '../../ui/Icon.tsx';
import { useShell } from '../core/useShell.ts';
import { useAccess } from './useAccess.ts';
import { useSignOut } from './useSignOut.ts';
import { useTexts } from './useTexts.ts';

/** The logo leads to the start page; a page without navigation shows nothing but it. */
export function TopBar({ isDisabled = false }: { isDisabled?: boolean }) {
  const { auth, router, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();
  const signOut = useSignOut();

  const login = feature.getFeature('LOGIN');
  const { name } = auth.getCurrentUser();
  return (
    <header id="shell-toolbar">
      <button
        type="button"
        className="logo"
        disabled={isDisabled}
        aria-label={`${storage.app.name}: ${t('feature.title.dashboard')}`}
        onClick={() => void router.go(storage.features.state.default.all)}
        vuzix-focus="true"
      >
        <img className="logo-mark" src="assets/images/app_icon.svg" alt="" />
        <span className="logo-word">{storage.app.name}</span>
      </button>
      {!isDisabled && auth.isLoggedIn() && (
        <>
          <span className="user" title={name}>
            <span className="user-initials" aria-hidden="true">
              {auth.getInitials(name) || <Icon name="social:person" />}
            </span>
            <span className="user-name">{name}</span>
          </span>
          <BarButton icon="action:logout" text={t('views.shell.button.logout')} onClick={signOut} />
        </>
      )}
      {!isDisabled &&
        !auth.isLoggedIn() &&
        login.isAccessable() &&
        router.current.get()?.name !== 'login' && (
          <BarButton
            icon="action:login"
            text={t('feature.title.login')}
            onClick={() => feature.open('LOGIN')}
          />
        )}
    </header>
  );
}

function BarButton({ icon, text, onClick }: { icon: string; text: string; onClick(): void }) {
  return (
    <button type="button" className="bar-button" title={text} onClick={onClick} vuzix-focus="true">
      <Icon name={icon} />
      <span className="bar-button-word">{text}</span>
    </button>
  );
}

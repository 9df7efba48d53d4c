import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { ActionMenu } from '../../components/ActionMenu.tsx';
import { useSignOut } from '../../components/useSignOut.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import '../../frame/bars/topBar.css';

const LanguageSelection = lazyPart(() => import('../account/language/LanguageSelection.tsx'));

/** The console has a frame of its own: who administers only never sees another page. */
export function ConsoleBar({ hasMenuButton }: { hasMenuButton: boolean }) {
  const { auth, dialogs, feature, panels, storage } = useShell();
  const t = useTexts();
  const signOut = useSignOut();
  const isOpen = useValue(panels.open) === 'navigation';

  const chooseLanguage = () => void dialogs.show(LanguageSelection, {}).catch(() => {});
  const goBack = () => feature.open(storage.features.state.default.all);
  const logout = { icon: 'action:logout', text: t('feature.title.logout'), run: () => void signOut() };
  return (
    <header id="shell-toolbar" className="console-bar">
      {hasMenuButton && (
        <IconButton
          icon={isOpen ? 'navigation:close' : 'navigation:menu'}
          label={t('views.shell.label.menu')}
          aria-expanded={isOpen}
          onClick={() => panels.toggle('navigation')}
        />
      )}
      <h1>
        <Icon name="action:admin_panel_settings" />
        <span>{t('feature.title.administration')}</span>
      </h1>
      <span className="toolbar-space" />
      <IconButton
        icon="action:language"
        label={t('feature.title.language_selection')}
        onClick={chooseLanguage}
      />
      {auth.isAdmin() ? (
        <IconButton icon={logout.icon} label={logout.text} onClick={logout.run} />
      ) : (
        <ActionMenu
          label={t('general.label.more')}
          actions={() => [
            { icon: 'action:exit_to_app', text: t('admin.button.backToUserView'), run: goBack },
            logout,
          ]}
        />
      )}
    </header>
  );
}

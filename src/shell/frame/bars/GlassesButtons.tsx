import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { accessible, useAccess } from '../../components/useAccess.ts';
import { useSignOut } from '../../components/useSignOut.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { quit } from '../backButton.ts';

import './glassesButtons.css';

/** Glasses have no menu: everything stands in the top bar, and on the HMT-1 its words are what one says. */
export default function GlassesButtons({ openDialog }: { openDialog(id: string): void }) {
  const shell = useShell();
  const { auth, host, qosProvider, storage } = shell;
  const t = useTexts();
  const feature = useAccess();
  const signOut = useSignOut();
  // The first measurement ends while the page is open.
  useValue(qosProvider.progress);

  const dialogs = accessible(feature, ['CONNECTION_SETTINGS', 'LANGUAGE_SELECTION', 'CONTACTS']);
  const additional = accessible(feature, storage.app.features.navbar.additional_top);
  const canScan =
    storage.data.config?.qrLoginEnabled === true && feature.getFeature('QR_CODE_SCANNER').isAccessable();
  return (
    <>
      {dialogs.map(({ id, i18n, icon }) => (
        <GlassesButton
          key={id}
          icon={icon}
          text={t(i18n ?? '')}
          className={id === 'CONNECTION_SETTINGS' ? `connection-${qosProvider.getConnectionType()}` : ''}
          onClick={() => openDialog(id)}
        />
      ))}
      {additional.map(({ id, i18n, icon }) => (
        <GlassesButton key={id} icon={icon} text={t(i18n ?? '')} onClick={() => feature.open(id)} />
      ))}
      {feature.getFeature('LOGIN').isAccessable() && canScan && (
        <GlassesButton
          icon="action:login"
          text={t('feature.title.login')}
          onClick={() => feature.open('QR_CODE_SCANNER')}
        />
      )}
      {auth.isLoggedIn() && (
        <GlassesButton
          icon="action:logout"
          text={t('views.shell.button.logout')}
          onClick={() => void signOut({ isSure: true })}
        />
      )}
      {host.quit && (
        <GlassesButton
          icon="action:power_settings_new"
          text={t('views.shell.button.exit')}
          onClick={() => quit(shell)}
        />
      )}
    </>
  );
}

interface GlassesButtonProps {
  icon: string | null;
  text: string;
  className?: string;
  onClick(): void;
}

function GlassesButton({ icon, text, className = '', onClick }: GlassesButtonProps) {
  const { platform } = useShell();
  return (
    <button
      type="button"
      className={`bar-button smart-glasses-button ${platform.hmt1 ? '' : 'vuzix-button'} ${className}`}
      aria-label={text}
      onClick={onClick}
      vuzix-focus="true"
    >
      <Icon name={icon ?? ''} />
      {platform.hmt1 && <span>{text}</span>}
    </button>
  );
}

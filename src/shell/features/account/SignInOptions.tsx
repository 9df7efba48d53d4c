import { useState } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

/** Offers ways to sign in without the password: a new one, or a code on another device. */
export function SignInOptions({ email }: { email: string }) {
  const { auth, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();

  const canReset = feature.getFeature('RESET_PASSWORD').isAccessable();
  const canScan =
    storage.data.config?.qrLoginEnabled === true && feature.getFeature('QR_CODE_SCANNER').isAccessable();
  // After the sign-in this page is left in a moment. Until then nothing in the form may move.
  const [offer, setOffer] = useState({ canReset, canScan });
  const isNew = offer.canReset !== canReset || offer.canScan !== canScan;
  if (isNew && !auth.getToken()) setOffer({ canReset, canScan });
  if (!offer.canReset && !offer.canScan) return null;
  return (
    <div className="sign-in-options">
      {offer.canReset && (
        <button
          type="button"
          className="bar-button"
          onClick={() => feature.open('RESET_PASSWORD', { email })}
        >
          {t('feature.title.reset_password')}
        </button>
      )}
      {offer.canScan && (
        <button type="button" className="bar-button" onClick={() => feature.open('QR_CODE_SCANNER')}>
          <Icon name="device:qrscanner" />
          {t('views.main.button.scanCode')}
        </button>
      )}
    </div>
  );
}

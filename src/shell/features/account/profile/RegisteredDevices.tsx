import { useEffect, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useLostAnswer } from '../../../../ui/notices/useLostAnswer.ts';
import { QrcodeView } from '../../../components/QrcodeView.tsx';
import { logOffEverywhere, UserLogins } from '../../../components/UserLogins.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

/** Where the person is signed in, and a code that signs in one device more. */
export function RegisteredDevices({ onClose }: { onClose(): void }) {
  const shell = useShell();
  const { auth, http, logger, storage, toast } = shell;
  const t = useTexts();
  const [logins, setLogins] = useState(auth.getCurrentUser().logins ?? []);
  const [code, setCode] = useState('');
  const loseLogins = useLostAnswer();

  useEffect(() => {
    const life = new AbortController();
    http.call('GET /api/users/me', { signal: life.signal }).then(
      ({ logins }) => setLogins(logins ?? []),
      (error) => {
        if (life.signal.aborted) return;
        logger.error(error);
        loseLogins();
      },
    );
    return () => life.abort();
  }, [http, logger, loseLogins]);

  const report = (error: unknown) => {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  };
  // A code works once, so each look is a new one.
  const getQRCode = () => http.call('GET /api/users/me/qrcode').then(setCode, report);

  return (
    <div className="profile-form">
      <DialogContent className="profile-fields">
        <UserLogins logins={logins} onChange={setLogins} onSignOut={onClose} />
      </DialogContent>
      <DialogActions>
        <DialogButton onClick={() => void logOffEverywhere(shell, onClose).catch(report)}>
          {t('views.profile.confirm.dialogTitle.logOffFromAllDevices')}
        </DialogButton>
        {storage.data.config?.qrLoginEnabled && (
          <DialogButton variant="contained" onClick={() => void getQRCode()}>
            <Icon name="qr_code" />
            {t('views.profile.button.generateQR')}
          </DialogButton>
        )}
      </DialogActions>
      <QrcodeView
        data={code}
        title="views.profile.subheader.qr"
        isVisible={code !== ''}
        onClose={() => setCode('')}
      />
    </div>
  );
}

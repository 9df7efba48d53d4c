import { useState } from 'react';

import type { ListedUser } from '../../../../protocol/administration.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { QrcodeView } from '../../../components/QrcodeView.tsx';
import { UserLogins, type Logins } from '../../../components/UserLogins.tsx';
import { isAgreed } from '../../../core/overlays/question.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

interface UserDevicesProps {
  user: ListedUser;
  logins: Logins;
  onChange(logins: Logins): void;
  /** Called before this device is signed out. */
  onSignOut(): void;
}

/** Where the user is signed in, and a code that signs them in on one device more. */
export function UserDevices({ user, logins, onChange, onSignOut }: UserDevicesProps) {
  const { dialogs, http, logger, toast } = useShell();
  const t = useTexts();
  const [code, setCode] = useState('');

  const report = (error: unknown) => {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  };

  const invalidateAllDevices = async () => {
    const question = {
      title: t('views.profile.confirm.dialogTitle.logOffFromAllDevices'),
      text: t('admin.addUser.confirm.areYouSureToLogOffAllDevices'),
      ok: t('views.profile.confirm.button.logOffAllDevices'),
      cancel: t('general.button.cancel'),
    };
    if (!(await isAgreed(dialogs, question))) return;
    await http.call('DELETE /api/users/:id/logins', { id: user._id });
    onChange([]);
  };

  const getQRCode = () => http.call('GET /api/users/:id/qrcode', { id: user._id }).then(setCode, report);

  return (
    <div className="user-devices">
      <div>
        <button
          type="button"
          className="bar-button"
          onClick={() => void invalidateAllDevices().catch(report)}
          vuzix-focus="true"
        >
          <Icon name="action:logout" />
          {t('views.profile.confirm.dialogTitle.logOffFromAllDevices')}
        </button>
        <button type="button" className="bar-button" onClick={() => void getQRCode()} vuzix-focus="true">
          <Icon name="qr_code" />
          {t('views.profile.button.generateQR')}
        </button>
      </div>
      {logins.length === 0 && <ListNotice icon="devices" text={t('admin.user.text.noLogins')} />}
      <UserLogins user={user} logins={logins} onChange={onChange} onSignOut={onSignOut} />
      <QrcodeView
        data={code}
        title="views.profile.subheader.qr"
        isVisible={code !== ''}
        onClose={() => setCode('')}
      />
    </div>
  );
}

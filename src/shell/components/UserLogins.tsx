import type { UserRecord } from '../../protocol/user.ts';
import { IconButton } from '../../ui/IconButton.tsx';
import type { Shell } from '../core/services.ts';
import { useShell } from '../core/useShell.ts';
import Confirm from '../frame/Confirm.tsx';
import { useTexts } from '../frame/useTexts.ts';

import './userLogins.css';

type Logins = NonNullable<UserRecord['logins']>;

interface UserLoginsProps {
  logins: Logins;
  /** After the server has ended one. */
  onChange(logins: Logins): void;
  /** Before this device is signed out: the dialog around the list goes first. */
  onSignOut(): void;
}

const when: Intl.DateTimeFormatOptions = { dateStyle: 'medium', timeStyle: 'medium' };

/** Where somebody is signed in, each with a way to end it. */
export function UserLogins({ logins, onChange, onSignOut }: UserLoginsProps) {
  const shell = useShell();
  const { app, auth, logger } = shell;
  const t = useTexts();

  const logOff = async (token: string) => {
    const isThisDevice = token === auth.getToken();
    const text = `views.profile.confirm.areYouSureToLogOffFromDevice${isThisDevice ? 'YourDevice' : ''}`;
    if (
      !(await isAgreed(
        shell,
        'views.profile.confirm.logOffFromDevice',
        text,
        'views.profile.confirm.logOffDevice',
      ))
    )
      return;
    if (isThisDevice) {
      onSignOut();
      return auth.logout();
    }
    await auth.deleteLogin(token);
    onChange(logins.filter((login) => login.token !== token));
  };

  return (
    <ul className="user-logins">
      {logins.map(({ token, browser, os, date }) => (
        <li key={token}>
          <div>
            <h3>{browser}</h3>
            <p>{os}</p>
            <p>{String(app.toLocaleString(new Date(date), when))}</p>
          </div>
          <IconButton
            icon="action:delete"
            label={`${t('general.button.delete')}: ${browser}, ${os}`}
            onClick={() => logOff(token).catch(logger.error)}
          />
        </li>
      ))}
    </ul>
  );
}

/** Ends every sign-in of the person, this one too, once they have agreed. */
export async function logOffEverywhere(shell: Shell, onDone: () => void): Promise<void> {
  const agreed = await isAgreed(
    shell,
    'views.profile.confirm.dialogTitle.logOffFromAllDevices',
    'views.profile.confirm.textContent.areYouSureToLogOffFromAllDevices',
    'views.profile.confirm.button.logOffAllDevices',
  );
  if (!agreed) return;
  await shell.auth.deleteAllLogins();
  onDone();
  shell.app.reload();
}

const isAgreed = ({ dialogs, texts }: Shell, title: string, text: string, ok: string): Promise<boolean> =>
  dialogs
    .show(
      Confirm,
      {
        title: texts.t(title),
        text: texts.t(text),
        ok: texts.t(ok),
        cancel: texts.t('general.button.cancel'),
      },
      { multiple: true },
    )
    .then(
      () => true,
      () => false,
    );

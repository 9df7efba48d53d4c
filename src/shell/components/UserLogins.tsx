import { useEffect, useRef } from 'react';

import type { UserRecord } from '../../protocol/user.ts';
import { writeMoment } from '../../shared/dates.ts';
import { IconButton } from '../../ui/icons/IconButton.tsx';
import { isAgreed } from '../core/overlays/question.ts';
import type { Shell } from '../core/shell.ts';
import { useTexts } from '../core/texts/useTexts.ts';
import { useShell } from '../core/useShell.ts';
import { leave, leaveEverywhere, withLoss } from './leave.ts';

import './userLogins.css';

export type Logins = NonNullable<UserRecord['logins']>;

interface UserLoginsProps {
  /** The user to whom the sign-ins belong. The default is the signed-in person. */
  user?: Pick<UserRecord, '_id'>;
  logins: Logins;
  /** Called after the server has ended a sign-in. */
  onChange(logins: Logins): void;
  /** Called before this device is signed out: the dialog around the list has to close first. */
  onSignOut(): void;
}

/** Where somebody is signed in, each with a way to end it. */
export function UserLogins({ user, logins, onChange, onSignOut }: UserLoginsProps) {
  const shell = useShell();
  const { auth, dialogs, logger, texts, toast } = shell;
  const t = useTexts();
  /** Another sign-in may end while the server is asked to end this one. */
  const left = useRef(logins);
  useEffect(() => {
    left.current = logins;
  }, [logins]);

  const logOff = async (token: string) => {
    const isThisDevice = token === auth.getToken();
    const text = t(`views.profile.confirm.areYouSureToLogOffFromDevice${isThisDevice ? 'YourDevice' : ''}`);
    const question = {
      title: t('views.profile.confirm.logOffFromDevice'),
      text: isThisDevice ? await withLoss(text, shell) : text,
      ok: t('views.profile.confirm.logOffDevice'),
      cancel: t('general.button.cancel'),
    };
    if (!(await isAgreed(dialogs, question))) return;
    if (isThisDevice) {
      onSignOut();
      return leave(shell);
    }
    await auth.deleteLogin(token, user?._id);
    left.current = left.current.filter((login) => login.token !== token);
    onChange(left.current);
  };

  const fail = (error: unknown) => {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  };

  return (
    <ul className="user-logins">
      {logins.map(({ token, browser, os, date }) => (
        <li key={token}>
          <div>
            <h3>{browser}</h3>
            <p>{os}</p>
            <p>{writeMoment(new Date(date), texts.language.get(), { second: '2-digit' })}</p>
          </div>
          <IconButton
            icon="action:delete"
            label={`${t('general.button.delete')}: ${browser}, ${os}`}
            onClick={() => logOff(token).catch(fail)}
          />
        </li>
      ))}
    </ul>
  );
}

/** Ends every sign-in of the person, this one too, once they have agreed. */
export async function logOffEverywhere(shell: Shell, onDone: () => void): Promise<void> {
  const { t } = shell.texts;
  const question = {
    title: t('views.profile.confirm.dialogTitle.logOffFromAllDevices'),
    text: await withLoss(t('views.profile.confirm.textContent.areYouSureToLogOffFromAllDevices'), shell),
    ok: t('views.profile.confirm.button.logOffAllDevices'),
    cancel: t('general.button.cancel'),
  };
  if (!(await isAgreed(shell.dialogs, question))) return;
  await leaveEverywhere(shell);
  onDone();
  shell.app.reload();
}

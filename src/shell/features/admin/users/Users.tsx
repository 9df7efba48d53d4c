import { useCallback, useState } from 'react';

import { deleteSurely } from '../../../../shared/requests/surely.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useAttempt } from '../../../components/records/useAttempt.ts';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useRemoval } from '../../../components/records/useRemoval.ts';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { deleteUser } from './deleteUser.ts';
import { listUsers, type UserEntry } from './listUsers.ts';
import { judgeKept } from './refusal.ts';
import { showUserEditor } from './showUserEditor.ts';
import { UserRow } from './UserRow.tsx';

import './users.css';

const ImportUsers = lazyPart(() => import('../../userImport/ImportUsers.tsx'));
const DeleteUsers = lazyPart(() => import('./DeleteUsers.tsx'));

/** All accounts. */
export default function Users() {
  const shell = useShell();
  const { auth, dialogs, http, logger } = shell;
  const adminService = useService(createAdminService);
  const t = useTexts();
  const list = useRecords(useCallback((signal: AbortSignal) => listUsers(shell, signal), [shell]));
  const attempt = useAttempt(list.load);
  const remove = useRemoval(list.load, judgeKept);
  /** Null while nobody is being selected. */
  const [selected, setSelected] = useState<string[] | null>(null);

  const users = Array.isArray(list.records) ? list.records : [];
  const own = auth.getCurrentUser()._id;
  const isOnlyAdmin = users.filter(({ role }) => role === 'admin').length <= 1;
  const isSelectable = ({ _id, role }: UserEntry) => role !== 'admin' && _id !== own;
  const mayDelete = ({ _id, role }: UserEntry) => _id !== own && !(role === 'admin' && isOnlyAdmin);
  const chosen = users.filter((user) => isSelectable(user) && selected?.includes(user._id));

  const edit = (user?: UserEntry) =>
    showUserEditor(dialogs, user ? 'edit' : 'new', user ?? {}).then(list.load, list.load);

  const showImportUsersDialog = () =>
    dialogs
      .show(ImportUsers, { onEnd: list.load }, { fullscreen: isTabletScreen() })
      .then(list.load, list.load);

  const toggle = ({ _id }: UserEntry) =>
    setSelected((ids) => (ids?.includes(_id) ? ids.filter((id) => id !== _id) : [...(ids ?? []), _id]));

  const showDeleteUserDialog = (user: UserEntry) => {
    const question = {
      title: t('admin.user.text.wouldYouLikeToDelete', { user_name: user.name }),
      text: t('admin.user.text.thisWillDeleteTheUser', { user_name: user.name }),
      ok: t('general.button.delete'),
      cancel: t('general.button.cancel'),
    };
    return remove(question, () => deleteUser(shell, user));
  };

  const deleteSelectedUsers = async () => {
    const options = { fullscreen: isTabletScreen(), escapeToClose: false };
    const isConfirmed = await dialogs.show(DeleteUsers, { userList: chosen }, options).then(
      () => true,
      () => false,
    );
    setSelected(null);
    const deleteAll = () => adminService.deleteUsers(chosen);
    if (isConfirmed) await attempt(() => deleteSurely(deleteAll), judgeKept);
  };

  const invalidateAllLogins = async () => {
    const calls = await adminService.getActiveCalls().catch((error: unknown) => {
      logger.error(error);
      return [];
    });
    const hint = calls.length > 0 ? t('admin.user.text.activeServiceSessionsHint') : '';
    const question = {
      title: t('general.label.areYouSure'),
      text: `${t('admin.user.text.invalidateAllLogins')} ${hint}`,
      ok: t('general.button.ok'),
      cancel: t('general.button.cancel'),
    };
    if (!(await isAgreed(dialogs, question))) return;
    await attempt(
      () => http.call('DELETE /api/users/logins'),
      'general.label.error',
      'general.label.success',
    );
  };

  const actions = (
    <>
      <button
        type="button"
        className="bar-button"
        onClick={() => void invalidateAllLogins()}
        vuzix-focus="true"
      >
        <Icon name="content:block" />
        <span>{t('admin.user.button.invalidateAllLogins')}</span>
      </button>
      <button
        type="button"
        className="bar-button"
        aria-pressed={selected !== null}
        disabled={users.length < 2}
        onClick={() => setSelected(selected ? null : [])}
        vuzix-focus="true"
      >
        <Icon name="content:select_all" />
        <span>{t('general.button.select')}</span>
      </button>
      {selected && (
        <button
          type="button"
          className="bar-button"
          disabled={chosen.length === 0}
          onClick={() => void deleteSelectedUsers()}
          vuzix-focus="true"
        >
          <Icon name="action:delete" />
          {t('general.button.delete')} ({chosen.length})
        </button>
      )}
      <button
        type="button"
        className="bar-button"
        onClick={() => void showImportUsersDialog()}
        vuzix-focus="true"
      >
        <Icon name="communication:import_export" />
        <span>{t('admin.user.button.importUsers')}</span>
      </button>
      <button type="button" className="bar-button is-primary" onClick={() => void edit()} vuzix-focus="true">
        <Icon name="content:add_circle_outline" />
        {t('admin.user.button.addUser')}
      </button>
    </>
  );
  return (
    <ViewFrame actions={actions}>
      <RecordList
        list={list}
        emptyIcon="social:person"
        emptyText={t('admin.users.text.noUsers')}
        rowHeight={72}
        narrowRowHeight={124}
      >
        {(user) => (
          <UserRow
            key={user._id}
            user={user}
            isSelected={selected && (isSelectable(user) ? selected.includes(user._id) : 'never')}
            mayDelete={mayDelete(user)}
            onPress={() => (selected ? toggle(user) : void edit(user))}
            onDelete={() => void showDeleteUserDialog(user)}
          />
        )}
      </RecordList>
    </ViewFrame>
  );
}

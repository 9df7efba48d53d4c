import { useCallback, useId, useState } from 'react';

import type { ListedUser } from '../../../../protocol/administration.ts';
import { LANGUAGES } from '../../../../shared/texts/texts.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { findIn } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { Logins } from '../../../components/UserLogins.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { judgeRefusal } from './refusal.ts';
import { useKnown } from './useKnown.ts';
import { UserDevices } from './UserDevices.tsx';
import { UserFields } from './UserFields.tsx';
import {
  changeUser,
  checkUser,
  draftOf,
  editedUserBody,
  madeDraft,
  newUserBody,
  roleText,
  type Mode,
  type UserDraft,
} from './userForm.ts';

import './userEditor.css';

interface UserLocals {
  mode: Mode;
  userData: Partial<ListedUser>;
}

type Page = 'data' | 'devices';

/** Makes an account, or changes one. */
export default function UserEditor({ locals, close, cancel }: DialogProps<UserLocals>) {
  const { mode, userData } = locals;
  const { auth, logger, toast } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const formId = useId();
  const [page, setPage] = useState<Page>('data');
  /** What is left of the sign-ins once some were ended here. */
  const [logins, setLogins] = useState<Logins>();

  const fail = useCallback(
    (error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      cancel(error);
    },
    [cancel, logger, toast],
  );
  const own = auth.getCurrentUser();
  const form = useForm<UserDraft>(draftOf(mode, userData), {
    find: findIn(adminService.getUsers, mode === 'edit' ? (userData as ListedUser) : null, (user) =>
      draftOf(mode, user),
    ),
    keptAs: mode === 'new' ? 'new-user' : undefined,
    secrets: { password1: '', password2: '' },
    apply: changeUser,
    check: (draft) =>
      Object.fromEntries(Object.entries(checkUser(draft, own.email)).map(([name, key]) => [name, t(key)])),
    quote([name = ''], value) {
      const language = LANGUAGES.find(({ code }) => code === value);
      if (name === 'language') return [name, language?.name ?? String(value)];
      if (name === 'role') return [name, t(roleText(String(value)))];
      return [name, name === 'team' ? '' : String(value)];
    },
    judge: (error) =>
      Object.fromEntries(
        Object.entries(judgeRefusal(error)).map(([name, { text, detail }]) => [
          name,
          [text && t(text), detail && `(${detail})`].filter(Boolean).join(' '),
        ]),
      ),
  });
  const { draft, isSaving } = form;
  const { stored: user } = draft;
  const { known, providers } = useKnown(user, fail);

  const saveOnce = useSaveOnce(mode === 'new' ? adminService.getUsers : undefined, ({ email }) => email);

  const save = async () => {
    if (!known) return;
    const isSaved = await form.save((draft) =>
      saveOnce(draft.email, async (made) => {
        const facts = { ...known, user: draft.stored, providers };
        if (made)
          return adminService.updateUser(editedUserBody(madeDraft(draft), { ...facts, user: { _id: made } }));
        if (mode === 'new') return adminService.createUser(newUserBody(draft, facts));
        return adminService.updateUser(editedUserBody(draft, facts));
      }),
    );
    if (isSaved) close();
  };

  const tabs: [Page, string][] = [
    ['data', t('views.profile.label.userData')],
    ['devices', t('views.profile.label.registeredDevices')],
  ];
  const hasDevices = mode === 'edit' && user.logins !== undefined;
  const mayDeactivate = !user.federated && (mode === 'new' || user._id !== own._id);
  const actions = (
    <>
      {mayDeactivate && (
        <Toggle
          label={t('admin.user.toggle.activate')}
          value={draft.isActive}
          disabled={isSaving}
          onChange={(isActive) => form.change({ isActive })}
        />
      )}
      <span className="user-editor-space" />
      {/* It belongs to the form, or Enter would do nothing among so many fields. */}
      <SaveActions isSaving={isSaving} canSave={known !== undefined} form={formId} onCancel={cancel} />
    </>
  );
  return (
    <DialogFrame
      title={t(`admin.addUser.heading.${mode === 'new' ? 'createNewUser' : 'editUser'}`)}
      icon="social:person"
      onClose={cancel}
      actions={page === 'data' && actions}
    >
      <div className="user-editor">
        {hasDevices && <Tabs<Page> tabs={tabs} value={page} onChange={setPage} panelId="user-page" />}
        <div id="user-page" role={hasDevices ? 'tabpanel' : undefined}>
          {!known && <ListNotice text={t('general.label.loading')} />}
          {known && page === 'data' && (
            <UserFields id={formId} {...{ form, user, providers, ...known }} onSubmit={() => void save()} />
          )}
          {page === 'devices' && (
            <UserDevices
              user={user as ListedUser}
              logins={logins ?? user.logins ?? []}
              onChange={setLogins}
              onSignOut={cancel}
            />
          )}
        </div>
      </div>
    </DialogFrame>
  );
}

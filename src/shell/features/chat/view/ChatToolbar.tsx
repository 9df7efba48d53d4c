import { use, useState } from 'react';

import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { SELDOM, useNow } from '../../../../ui/hooks/useNow.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createLobby } from '../../lobby/lobby.ts';
import { createMachineCalls } from '../../masterdata/machines/callAboutMachine.ts';
import { createChatActions } from '../chatActions.ts';
import { ChatIcon } from '../ChatIcon.tsx';
import type { Chat } from '../rules.ts';
import { ableToCall, membersOf } from './rules.ts';

const GroupSettingsDialog = lazyPart(() => import('../group/GroupSettingsDialog.tsx'));

interface ChatToolbarProps {
  chat: Chat;
  /** The person is no longer in it. */
  isClosed: boolean;
  onClose(): void;
}

export function ChatToolbar({ chat, isClosed, onClose }: ChatToolbarProps) {
  const shell = useShell();
  const { auth, callControl, dialogs, feature, logger, service, toast } = shell;
  const { leaveChat, tellEvent, toggleMute, whilePaused } = useService(createChatActions);
  const t = useTexts();
  const [isCalling, setCalling] = useState(false);
  useNow(SELDOM);
  const { _id: id, type, name, description, owner, partner, isMuted } = chat;
  const me = auth.getCurrentUser()._id;
  const members = membersOf(chat);
  // Not every role may start a call of several people.
  const mayCall = type === 'direct' || (!isClosed && feature.getFeature('LOBBY').isAccessable());

  function fail(error: unknown) {
    logger.error('Chat:', error);
    toast.show({ text: 'general.label.error', type: 'error' });
  }

  async function callGroup() {
    const lobby = service(createLobby);
    const callID = await lobby.create(members.filter(({ _id }) => _id !== me));
    await lobby.join(callID);
    tellEvent(chat, 'call_invite', { callID });
    onClose();
  }

  function call() {
    setCalling(true);
    (partner ? whilePaused(service(createMachineCalls).call(partner)) : callGroup())
      .catch(fail)
      .finally(() => setCalling(false));
  }

  async function leave() {
    const question = {
      title: t('dialog.chat.leave.title'),
      text: t('dialog.chat.leave.textContent'),
      ok: t('dialog.chat.leave.ok'),
      cancel: t('dialog.chat.leave.cancel'),
    };
    if (await whilePaused(isAgreed(dialogs, question))) await leaveChat(id).then(onClose, fail);
  }

  async function openSettings() {
    const options = { fullscreen: isTabletScreen(), multiple: true, escapeToClose: false };
    const result = await whilePaused(dialogs.show(GroupSettingsDialog, { localGroup: chat }, options)).catch(
      () => {},
    );
    if (result?.message === 'chat:deleted') onClose();
  }

  const actions = () => [
    {
      icon: isMuted ? 'notifications' : 'notifications_off',
      text: t(isMuted ? 'dialog.chat.unmuteChat' : 'dialog.chat.muteChat'),
      run: () => toggleMute(id).catch(fail),
    },
    owner?._id === me
      ? { icon: 'settings', text: t('general.button.settings'), run: openSettings }
      : { icon: 'logout', text: t('dialog.chat.leaveGroup'), run: leave },
  ];

  const names = members.map(({ _id, name }) => {
    const user = _id === me ? t('dialog.chat.participant.you') : name;
    return _id === owner?._id ? t('dialog.chat.participant.owner', { user }) : user;
  });
  return (
    <header className="chat-toolbar" title={description}>
      <IconButton
        icon="arrow_back"
        label={t('dialog.whiteboard.ariaLabel.close')}
        onClick={() => onClose()}
        {...wayOut}
      />
      <ChatIcon chat={chat} />
      <div className="chat-toolbar-words">
        <h2 id={use(TitleId)}>{name}</h2>
        {type === 'group' && <small className="chat-one-line">{names.join(', ')}</small>}
      </div>
      {callControl.getCallID() === '' && mayCall && ableToCall(chat) && (
        <IconButton
          icon="call"
          label={t('dialog.contacts.hmt1.call', { name })}
          disabled={isCalling}
          onClick={call}
        />
      )}
      {type === 'group' && !isClosed && <ActionMenu label={t('general.label.more')} actions={actions} />}
    </header>
  );
}

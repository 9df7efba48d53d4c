import type { ChatReference } from '../../../../protocol/chat.ts';
import { serverNow } from '../../../../shared/serverClock.ts';
import { ActionMenu } from '../../../components/ActionMenu.tsx';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import { ChooseChatsDialog } from '../list/ChatsDialog.tsx';
import { createOutbox, type Letter } from '../outbox.ts';
import type { Message } from '../view/thread.ts';
import { canDelete } from './rules.ts';

interface MessageMenuProps {
  chat: ChatReference;
  message: Message;
  isOwn: boolean;
  onDeleted(id: string): void;
}

export function MessageMenu({ chat, message, isOwn, onDeleted }: MessageMenuProps) {
  const { app, auth, dialogs, logger, toast } = useShell();
  const { deleteChatMessage, forwardChatMessage, whilePaused } = useService(createChatActions);
  const t = useTexts();

  async function forward() {
    const choice = dialogs.show(ChooseChatsDialog, {}, { fullscreen: isTabletScreen(), multiple: true });
    forwardChatMessage(message, await whilePaused(choice).catch(() => []));
  }

  async function remove(id = '') {
    try {
      await deleteChatMessage(chat, id);
      onDeleted(id);
    } catch (error) {
      logger.error('Chat:', error);
      toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
    }
  }

  function actions() {
    const forwarding = { icon: 'shortcut', text: t('directive.chat.message.button.forward'), run: forward };
    const deleting = {
      icon: 'delete',
      text: t('directive.chat.message.button.delete'),
      isDisabled: !canDelete(
        message,
        auth.getCurrentUser()._id,
        app.config.chat?.maxDeletionTime,
        serverNow(),
      ),
      run: () => remove(message._id),
    };
    return isOwn ? [forwarding, deleting] : [forwarding];
  }

  return <ActionMenu label={t('directive.chat.message.button.menu')} actions={actions} />;
}

/** The menu of a message that isn't sent yet. */
export function LetterMenu({ letter }: { letter: Letter }) {
  const { giveUp, tryAgain } = useService(createOutbox);
  const t = useTexts();
  const actions = () => [
    {
      icon: 'refresh',
      text: t('general.button.tryAgain'),
      isDisabled: letter.status === 'sent',
      run: () => tryAgain(letter),
    },
    { icon: 'delete', text: t('directive.chat.message.button.delete'), run: () => giveUp(letter) },
  ];
  return <ActionMenu label={t('directive.chat.message.button.menu')} actions={actions} />;
}

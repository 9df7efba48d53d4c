import type { MessageRecord, NewGroup } from '../../../protocol/chat.ts';
import { inTime } from '../../../shared/pause.ts';
import { isRefusal } from '../../../shared/requests/RequestError.ts';
import { lazyPart, loadPart } from '../../../ui/lazyPart.tsx';
import { isTabletScreen } from '../../core/isSmallScreen.ts';
import type { Shell } from '../../core/shell.ts';
import { Themed } from '../../frame/hosts/DialogHost.tsx';
import { createChatActions } from './chatActions.ts';
import { createChatService } from './chatService.ts';
import type { Chat } from './rules.ts';

const ChatDialog = lazyPart(() => import('./view/ChatDialog.tsx'));
const NewGroupDialog = lazyPart(() => import('./group/NewGroupDialog.tsx'));

/** In ms. Whoever wants to read or write doesn't wait longer for a line that may be dead. */
const LONGEST_WAIT = 3000;

/** With its code here, a chat opens without a spinner. A failure is told when it is drawn. */
export const loadChatDialog = () => Promise.allSettled([loadPart(ChatDialog), loadPart(Themed)]);

type Needs = Pick<
  Shell,
  'broadcasts' | 'callControl' | 'dialogs' | 'feature' | 'logger' | 'service' | 'texts' | 'toast'
>;

/** The ways into a chat. One is open at a time. */
export function createChatDialogs(needs: Needs) {
  const { broadcasts, callControl, dialogs, feature, logger, service, texts, toast } = needs;
  const { chats, isAccessable } = service(createChatService);
  const actions = service(createChatActions);
  let hide = () => {};
  let lastPress: symbol | undefined;

  /** With a deleted partner there is nobody to ask: that chat opens, to be read. */
  async function mayWriteTo({ partner }: Chat) {
    if (!partner) return true;
    try {
      await inTime(feature.hasEnabled('CHAT', partner.team ?? ''), LONGEST_WAIT);
    } catch (error) {
      logger.error('Chat (Open/Dialog):', error);
      // Without an answer nobody can tell. The chat opens, and what is written waits until the server can be reached.
      if (partner.team && !isRefusal(error)) return true;
      toast.show({
        text: texts.t('feature.error.userHasNotActiveFeature', { user: partner.name }),
        type: 'info',
      });
      return false;
    }
    return true;
  }

  async function openChatDialog(found: Chat | Promise<Chat | void>): Promise<void> {
    const press = (lastPress = Symbol());
    const wasFree = !callControl.isCallUnderWay();
    const chat = await found;
    if (!chat || !isAccessable()) return;
    const [mayOpen] = await Promise.all([mayWriteTo(chat), loadChatDialog()]);
    // A late chat would cover a call that rings by now, or the chat that was pressed since.
    const isLate = press !== lastPress || (wasFree && callControl.isCallUnderWay());
    if (!mayOpen || isLate) return;
    hide();
    chats.countUnread(chat._id, -(chats.find(chat._id)?.unreadMessages ?? 0));
    dialogs
      .show(ChatDialog, { chat }, { fullscreen: true, multiple: true, escapeToClose: false })
      .catch(() => {})
      .finally(() => broadcasts.send('chat:update'));
    hide = dialogs.open.get().at(-1)?.cancel ?? hide;
  }

  broadcasts.on('features:updated', () => isAccessable() || hide());

  return {
    openChatDialog,
    openChatDialogWithMessage: ({ chat }: MessageRecord) => openChatDialog(actions.getChat(chat?._id)),
    openChatWith: (partner: { _id?: string }) =>
      openChatDialog(actions.getDirectChatWithPartner(partner).catch(logger.error)),
    /** Asks for its name, makes it, and opens it. */
    async startGroup(localGroup: NewGroup) {
      const options = { fullscreen: isTabletScreen(), multiple: true, escapeToClose: false };
      const chat = await dialogs.show(NewGroupDialog, { localGroup }, options).catch(() => {});
      if (chat) await openChatDialog(chat);
    },
  };
}

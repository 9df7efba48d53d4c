import type { MessageRecord } from '../../../protocol/chat.ts';
import { quoteOf } from '../../../shared/texts/texts.ts';
import type { Texts } from '../../core/texts/texts.ts';
import { directionOf } from '../chat/list/rules.ts';

const titles = {
  direct: 'views.notification.directive.chatTitleDirect',
  group: 'views.notification.directive.chatTitleGroup',
};

/** Where somebody wrote, and what. Null for what isn't a message to anybody. */
export function chatWords(message: MessageRecord | undefined, t: Texts['t']) {
  if (!message?.chat?.type || message.type === 'event' || !(message.chat.type in titles)) return null;
  const { chat, from, type, textContent = '', attachments } = message;
  const title = t(titles[message.chat.type], {
    group: chat.name || '[Unknown]',
    partner: from?.name || '[Deleted User]',
  });
  const sender = from?.name ?? '';
  if (attachments?.length) {
    return { title, description: `${sender} ${t(`directive.chat.list.message.type.${type}`)}` };
  }
  const description = chat.type === 'direct' ? textContent : quoteOf(sender, textContent);
  return { title, description, direction: directionOf(message) };
}

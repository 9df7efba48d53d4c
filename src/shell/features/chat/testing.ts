import type { ChatRecord, MessageRecord } from '../../../protocol/chat.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { settle } from '../../core/fakes.ts';
import { testShell, type Situation } from '../../testing.tsx';
import english from '../../texts/en.json';
import { createChatService } from './chatService.ts';
import plugin from './plugin.ts';

export const ME = { _id: 'me', name: 'Me', email: 'me@example.com', role: 'expert' } as const;
export const KIM = {
  _id: 'kim',
  name: 'Kim',
  email: 'kim@example.com',
  role: 'technician',
  team: 'field',
} as const;

export const NEWEST = 'GET /api/chats/kim/messages?limit=50&offset=0';
/** What is asked before a message leaves once more. */
export const PEEK = 'GET /api/chats/kim/messages?limit=50&offset=0&peek=true';
export const UPLOAD = 'POST /api/chats/kim/messages/attachment';

export const WITH_KIM: ChatRecord = {
  _id: 'kim',
  type: 'direct',
  participants: [{ user: ME }, { user: KIM }],
};

export const fromKim = (_id: string, more: MessageRecord = {}): MessageRecord => ({
  _id,
  chat: { _id: 'kim', type: 'direct' },
  from: KIM,
  textContent: _id,
  ...more,
});

/** A signed-in expert with the chat, on a line that is registered. */
export async function testChat({ answers, ...situation }: Situation = {}) {
  const frame = await testShell({
    plugins: [plugin],
    features: ['CHAT'],
    user: ME,
    tables: { en: english },
    answers: {
      'GET /api/chats': [WITH_KIM],
      [NEWEST]: { docs: [], count: 0 },
      [PEEK]: { docs: [] },
      ...answers,
    },
    ...situation,
  });
  const { shell, sent, said } = frame;

  async function register() {
    shell.app.trigger('register');
    await settle();
  }

  await register();
  return {
    ...frame,
    register,
    service: shell.service(createChatService),
    /** The bodies that left under this name. */
    bodies: (name: string) =>
      sent.flatMap(([event, payload]) => (event === name ? [fieldsOf(fieldsOf(payload).body)] : [])),
    toasts: () => said.mock.calls.map(([{ text }]) => shell.texts.t<string>(text)),
  };
}

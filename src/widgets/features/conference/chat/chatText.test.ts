import { expect, it } from 'vitest';

import { decodeChatText, encodeChatText, isOneEmoji } from '../../../../shared/texts/chatText.ts';
import { conferenceChatEmojis } from './conferenceChatEmojis.ts';

it.each([
  ['a b&c', 'a%20b%26c'],
  ['🙂', '%F0%9F%99%82'],
  ['cut 🙂'.slice(0, -1), 'cut%20%EF%BF%BD'],
])('encodes %j', (text, encoded) => {
  expect(encodeChatText(text)).toBe(encoded);
});

it.each([
  ['a%20b%26c', 'a b&c'],
  ['100% %E0', '100% %E0'],
  [{ no: 'text' }, ''],
])('decodes %j', (message, text) => {
  expect(decodeChatText(message)).toBe(text);
});

it('knows one emoji from anything else', () => {
  const single = [...conferenceChatEmojis, '😀', '👍🏽', '👨‍👩‍👧', '🇸🇮', '1️⃣'];
  expect(single.filter((text) => !isOneEmoji(text))).toEqual([]);
  expect(['', '1', '#', '🙂🙂', '🙂 ', '🙂\n', 'ok🙂', '🇸🇮🇸🇮'].filter(isOneEmoji)).toEqual([]);
});

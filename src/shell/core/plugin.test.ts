import { expect, it } from 'vitest';

import { joinPlugins, type Plugin } from './plugin.ts';

const Nothing = () => null;
const route = (name: string, path: string) => ({ name, path, page: async () => ({ default: Nothing }) });
const chat: Plugin = { routes: [route('CHAT', '/chat')], dialogs: { CHAT: Nothing } };

it.each<[string, Plugin]>([
  ['route CHAT', { routes: [route('CHAT', '/talk')] }],
  ['path /chat', { routes: [route('TALK', '/chat')] }],
  ['dialog CHAT', { dialogs: { CHAT: Nothing } }],
])('stops the start when two plugins claim the %s', (what, other) => {
  expect(() => joinPlugins([chat, other])).toThrow(what);
});

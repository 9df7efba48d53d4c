import { ask } from '../../core/outgoing.ts';
import type { Platform } from '../../core/platform.ts';
import { createAccounts } from '../account/accounts.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { ownerOf } from '../calls/owner.ts';
import type { StoredCall } from '../calls/table.ts';
import { createNotes } from '../records/notes.ts';
import { HOOK_COMPONENTS, tellCall, tellUser, type EventData } from './components.ts';
import { requestOf } from './request.ts';
import { openHooks, type StoredHook } from './table.ts';

type Component = (typeof HOOK_COMPONENTS)[number];

/** Tells other servers what happens here. Nothing waits for them, and what they answer changes nothing. */
export function createHooks({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const hooks = openHooks(records);
  const conferences = service(createConferences);
  const accounts = service(createAccounts);
  const notes = service(createNotes);
  const life = new AbortController();
  const running = new Set<string>();

  async function send(hook: StoredHook, component: Component, id: string, data: EventData) {
    try {
      const { url, ...request } = requestOf(hook, component, id, data);
      const { ok, status, body } = await ask(url, { ...request, redirect: 'manual', signal: life.signal });
      await body?.cancel();
      if (!ok) throw new Error(`answered ${status}`);
    } catch (error) {
      if (!life.signal.aborted) console.error(`Webhook to ${JSON.stringify(hook.url)}:`, String(error));
    }
  }

  function happened(name: Component['name'], type: string, id: string, data: EventData) {
    const component = HOOK_COMPONENTS.find((known) => known.name === name)!;
    for (const hook of hooks.all()) {
      const isMeant = hook.active && hook.hookComponent === name && hook.hookType === type;
      if (isMeant) void send(hook, component, id, data);
    }
  }

  const aboutCall = (call: StoredCall) =>
    tellCall({ ...call, ...notes.of(call), owner: ownerOf(records, call) });

  conferences.onMember((call, _, isThere) => {
    if (!isThere || running.has(call._id)) return;
    running.add(call._id);
    happened('call', 'started', call._id, aboutCall(call));
  });
  conferences.onChange((call) => {
    if (conferences.find(call._id) || !running.delete(call._id)) return;
    happened('call', 'ended', call._id, aboutCall(call));
  });
  accounts.on('created', (user) => happened('user', 'created', user._id, tellUser(user)));
  accounts.on('deleted', (user) => happened('user', 'deleted', user._id, tellUser(user)));

  return { stop: () => life.abort() };
}

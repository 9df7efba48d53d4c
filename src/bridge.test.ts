// @vitest-environment happy-dom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import { fieldsOf } from './shared/checks/fieldsOf.ts';
import { hostConference } from './shell/features/call/hostConference.ts';
import { testShell, type Situation } from './shell/testing.tsx';
import { startWidgets } from './widgets/app/testing.ts';
import { createConference } from './widgets/features/conference/conference.ts';
import { initialConference } from './widgets/features/conference/conferenceSlice.ts';
import { followers } from './widgets/features/conference/overlay/companions.ts';
import { createDrawers } from './widgets/features/conference/overlay/drawers.ts';
import conferencePlugin from './widgets/features/conference/plugin.ts';

const ada = { _id: 'u1', email: 'ada@example.com', name: 'Ada', role: 'expert' } as const;
const uploadRules = { maxFileSize: 5 };

afterEach(() => vi.unstubAllGlobals());

/** The real shell with the real widgets app in its frame. Only the server is played. */
async function embed(situation: Situation = {}) {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => Response.json(ada));
  const answers = { 'GET /api/files/config': uploadRules };
  const test = await testShell({ user: ada, answers, ...situation });
  const { widgets, shell: place } = startWidgets(conferencePlugin);
  const contentDocument = Object.assign(place.frame.document, {
    defaultView: place.frame,
    querySelectorAll: () => [],
  });
  const frame = { isConnected: true, contentDocument } as Partial<HTMLIFrameElement> as HTMLIFrameElement;
  return {
    ...test,
    widgets,
    greet: () => test.shell.rcMessenger.register(frame),
    known: widgets.widgetsStore.getState,
  };
}

test('an embedded screen knows what the shell knows, also what comes later, and forgets who signs out', async () => {
  const { greet, known, receive, shell } = await embed({ features: ['PRODUCTS'] });
  expect(greet()).toBe(true);
  await vi.waitFor(() => expect(known().settings.fileConfig).toEqual(uploadRules));
  await vi.waitFor(() => expect(known().user.me).toMatchObject({ isLoggedIn: true, user: ada }));
  expect(known().settings).toMatchObject({ serviceID: '123456789', host: location.origin, recording: null });
  expect(known().features.optional.PRODUCTS?.isEnabled).toBe(true);

  const recording = { allow_sync: true };
  receive('client:config', { recording });
  shell.app.theme('dark');
  expect(known().settings).toMatchObject({ recording, theme: 'dark' });

  await shell.auth.logout();
  expect(known().user.me).toMatchObject({ isLoggedIn: false, user: null });
});

test('who signs out during a call takes leave of the others under their own name', async () => {
  const { enterCall, greet, receive, sent, shell, widgets } = await embed({ page: 'conference' });
  receive('connect');
  await enterCall('c1');
  const page = hostConference(shell, () => {}, new EventTarget());
  greet();
  widgets.service(createConference).joinConference();
  sent.length = 0;

  await shell.auth.logout();
  page.leave();
  const from = { id: ada.email, name: ada.name };
  expect(sent.filter(([, message]) => JSON.stringify(message).includes('c1'))).toMatchObject([
    ['callControl:callMessage', { from, method: 'BYE' }],
    ['callControl:callInformation', {}],
    ['conference:action-request', { from, action: { name: 'hang_up' } }],
  ]);
});

test('what somebody writes on a dead line before they hang up goes out over the next one', async () => {
  const { enterCall, greet, receive, sent, shell, widgets } = await embed({ page: 'conference' });
  await enterCall('c1');
  const page = hostConference(shell, () => {}, new EventTarget());
  greet();
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    page.leave();
  });
  // They, too, have something to do before the screen leaves.
  for (const follow of followers) follow(widgets, life.signal);
  const { hangupConference, joinConference, sendConferenceAction } = widgets.service(createConference);
  joinConference();
  const me = { ...initialConference.currentParticipant, id: ada.email, name: ada.name };
  const activeArea = { features: [], participants: [me] };
  receive('conference:state-complete', {
    version: 1,
    state: { ...initialConference.call, callID: 'c1', activeArea },
  });
  widgets.service(createDrawers).toggle('chat');
  sendConferenceAction({ name: 'chat', params: { message: 'Shut', id: 'm1' }, destination: 'me' });
  hangupConference();

  sent.length = 0;
  shell.app.trigger('register');
  const actions = sent.flatMap(([, message]) => fieldsOf(fieldsOf(message).action).name ?? []);
  expect(actions).toEqual(['chat', 'hang_up']);
});

// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import { testShell } from '../../testing.tsx';

it.each([
  ['a guest', {}, 'general.label.signInFirst'],
  ['a technician', { _id: 't', role: 'technician' as const }, 'training.editor.snackbar.pdfdownloaderror'],
  ['an expert', { _id: 'e', role: 'expert' as const }, undefined],
])('%s whose app runs already reads why a link leads nowhere', async (_, user, text) => {
  const { said, shell } = await testShell({ user, features: ['PROVIDE_SERVICE'] });
  const launchurl = 'noxa://provide-service/123456789/12345';
  document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  await expect.poll(() => shell.intent.getIntentState().state).toBe('PROVIDE_SERVICE');
  await new Promise((resolve) => setTimeout(resolve));
  await shell.router.settled();
  expect(said.mock.calls.map(([toast]) => toast.text)).toEqual(text ? [text] : []);
  expect(shell.router.current.get()?.name).toBe(text ? 'DASHBOARD' : 'PROVIDE_SERVICE');
});

it('the page that a link names is not hidden by what was open', async () => {
  const { shell } = await testShell({ features: ['GET_SERVICE'] });
  void shell.dialogs.show(() => null, {}).catch(() => {});
  const launchurl = 'noxa://get-service';
  document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  await expect.poll(() => shell.router.current.get()?.name).toBe('GET_SERVICE');
  expect(shell.dialogs.isOpen()).toBe(false);
});

it('what a link said about the next call ends with the sign-in, but outlasts one that had lapsed before', async () => {
  const { shell } = await testShell({ user: { _id: 'e', role: 'expert' }, features: ['PROVIDE_SERVICE'] });
  const launchurl = `noxa://provide-service?refdata=${encodeURIComponent('{"title":"Pump"}')}`;
  const open = () => document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  const refdata = { title: 'Pump' };
  open();
  expect(shell.intent.getIntentState().params).toMatchObject({ refdata });
  await shell.auth.logout();
  expect(shell.intent.getIntentState().params.refdata).toBeNull();

  open();
  shell.broadcasts.send('AUTH:SIGNING_OUT');
  expect(shell.intent.getIntentState().params).toMatchObject({ refdata });
});

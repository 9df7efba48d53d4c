// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';

import { startWidgets } from '../testing.ts';

it('keeps the list of trainings that was asked for last, and signs out on a 401 only', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const answers: ((answer: Response) => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)));
  const { widgetsStore, userActions } = startWidgets().widgets;
  const me = () => widgetsStore.getState().user.me;
  const ask = () => widgetsStore.dispatch(userActions.requestTrainingProgress());

  const [first, second] = [ask(), ask()];
  answers[1]!(Response.json([{ _id: 'new' }]));
  await second;
  answers[0]!(Response.json([{ _id: 'old' }]));
  expect([await first, me().trainings]).toEqual([true, [{ _id: 'new' }]]);

  widgetsStore.dispatch(
    userActions.updateUser({ user: { _id: 'eve', name: 'Eve', email: 'eve@example.com', role: 'expert' } }),
  );
  for (const [status, name, trainings] of [
    [500, 'eve', [{ _id: 'new' }]],
    [401, undefined, undefined],
  ] as const) {
    const asked = ask();
    answers.at(-1)!(new Response('', { status }));
    expect([await asked, me().user?._id, me().trainings]).toEqual([false, name, trainings]);
  }
});

it.each([
  [false, 'de'],
  [true, 'fr'],
])("takes the user's language, but on voice glasses the shell's (%s)", async (isHmt1, last) => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const user = { _id: 'eve', name: 'Eve', email: 'eve@example.com', role: 'expert', language: 'de' };
  vi.stubGlobal('fetch', async (address: string) => Response.json(address.endsWith('/me') ? user : []));
  const { widgets, shell, handOver } = startWidgets();
  const { platformService, translationService, widgetsStore } = widgets;
  vi.spyOn(platformService, 'isHmt1').mockReturnValue(isHmt1);
  const load = vi.spyOn(translationService, 'dynamicallyImportTranslations').mockResolvedValue();
  handOver({ host: 'https://server.example', language: 'de', isAuthenticated: true });
  shell.send('communication:updatelanguage', { language: 'fr' });
  await vi.waitFor(() => expect(widgetsStore.getState().user.me.isLoggedIn).toBe(true));
  expect(load.mock.lastCall?.[0]).toBe(last);
});

// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { openCadViewer } from '../../components/embedding/openCadViewer.ts';
import { settle } from '../../core/fakes.ts';
import { testShell, type Situation } from '../../testing.tsx';
import { answerWidgets, cancelJoin, widgetsPages } from './widgetsPages.ts';

it.each([
  ['GET_SERVICE', {}, '/get-service'],
  ['PROVIDE_SERVICE', {}, '/provide'],
  ['PROVIDE_SERVICE', { serviceId: '123456789' }, '/provide'],
  [
    'PROVIDE_SERVICE',
    { serviceId: '123456789', password: '12345', refdata: '{"title":"A & B"}' },
    '/provide/123456789/12345?refdata=%7B%22title%22%3A%22A%20%26%20B%22%7D',
  ],
  ['JOIN', { joinID: 'call/invite' }, '/join/call/invite'],
])('%s with %o shows %s', async (name, params, route) => {
  expect(widgetsPages[name]?.route(params)).toBe(route);
});

async function setUp(user?: Situation['user']) {
  const { shell, sent } = await testShell({ user });
  const bus = events<any>();
  vi.spyOn(shell.rcMessenger, 'on').mockImplementation(bus.on);
  return { shell, sent, ask: bus.send };
}

describe('the 3D viewer', () => {
  const model = {
    _id: 'm',
    metadata: { thumbnail: 't', status: { state: 0, filename: 'pump' }, converted: { hq: {}, lq: null } },
  };

  it.each([
    ['opens with what is known of the model', { model, qualitySetting: '0' as const }, true, 1],
    ['needs a quality', { model }, true, 0],
    ['needs its feature', { model, qualitySetting: '0' as const }, false, 0],
  ])('%s', async (_, content, isAccessable, times) => {
    const startModule = vi.fn<(module: string, data: unknown) => void>();
    const { shell } = await testShell({ features: isAccessable ? ['CAD_VIEWER'] : [] });
    shell.callControl.startModule = startModule;
    openCadViewer(shell)(content);
    expect(startModule).toHaveBeenCalledTimes(times);
    if (!times) return;
    const descriptor = { id: 'm', thumbnail: 't', filename: 'pump', quality: '0', lq: false, hq: true };
    expect(startModule.mock.calls[0]).toMatchObject(['cadViewer', { model: descriptor }]);
  });
});

describe('joining a call', () => {
  const call = {
    callID: 'c',
    user: { id: 'guest', name: 'Gus' },
    activeCall: { fsRoomNumber: 7, participants: [], defaultInvitationID: 'i' },
  };

  it('gives a guest the name that they chose; a signed-in user keeps theirs', async () => {
    for (const user of [undefined, { email: 'ada@example.com', name: 'Ada', role: 'expert' } as const]) {
      const { shell, sent, ask } = await setUp(user);
      const enter = vi.fn(async () => true).mockResolvedValueOnce(false);
      answerWidgets(shell, widgetsPages.GET_SERVICE!, enter);
      ask('conference:join-call', call);
      await settle();
      expect(sent).toEqual([]);
      ask('conference:join-call', call);
      await settle();
      expect(sent).toEqual([
        ['callControl:joinCall', { callID: 'c', id: 'guest', name: 'Gus', role: 'receiver' }],
      ]);
      const { email: id, name } = user ?? { email: 'guest', name: 'Gus' };
      expect(shell.callControl.getCurrentUserOrId()).toEqual({ id, name });
      expect(shell.callControl.getDefaultInvitationID()).toBe('i');
    }
  });

  it('is withdrawn by who leaves before, and only for a call that was named', async () => {
    const { shell, sent } = await setUp();
    cancelJoin(shell, '');
    cancelJoin(shell, 'c/i');
    expect(sent).toEqual([
      [
        'conference:action-request',
        {
          callID: 'c',
          from: { id: '123456789', name: 'Unregistered User' },
          action: { name: 'join_cancel', params: {}, destination: 'me', timestamp: expect.any(String) },
        },
      ],
    ]);
  });
});

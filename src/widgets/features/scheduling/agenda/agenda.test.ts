// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { startWidgets } from '../../../app/testing.ts';
import { createAgenda } from './agenda.ts';
import { agendaSlice } from './agendaSlice.ts';

const call = (callID: string, startDate: string) => ({ callID, title: callID, startDate }) as ScheduledCall;
const [pump, valve] = [call('Pump', '2025-06-01T09:00'), call('Valve', '2026-06-01T09:00')];

function setUp() {
  const { widgets, server, shell, handOver } = startWidgets();
  handOver();
  let answer: () => Promise<unknown> = async () => [pump, valve];
  vi.spyOn(widgets.restClient, 'call').mockImplementation((async (name: string) =>
    name.endsWith('config') ? { scheduling: {} } : answer()) as never);
  const agenda = widgets.service(createAgenda);
  const life = new AbortController();
  agenda.follow(life.signal);
  return {
    agenda,
    life,
    server,
    shell,
    dispatch: widgets.widgetsStore.dispatch,
    answerWith: (next: typeof answer) => (answer = next),
    shown() {
      const { calls, filters, status } = agendaSlice.of(widgets.widgetsStore.getState());
      return [
        status,
        calls.map(({ title }) => title),
        filters.flatMap((one) => (one.enabled ? one.name : [])),
      ];
    },
  };
}

type Played = ReturnType<typeof setUp>;

it.each<[string, (played: Played) => void]>([
  ['news of a call', ({ server }) => server.send('notification:new', { category: 'scheduled_call_updated' })],
  ['a press on "Show"', ({ shell }) => shell.send('scheduling:outdated')],
])('%s brings the calls as they are now, and keeps the chosen years', async (_, happen) => {
  const played = setUp();
  const { agenda, answerWith, dispatch, life, shown } = played;
  await agenda.requestAgenda();
  dispatch(agendaSlice.action('SCHEDULING/FILTERS_CHANGED', { year: '2025', thisYear: '2026' }));
  const before = ['loaded', ['Pump', 'Valve'], ['2026']];

  answerWith(() => Promise.reject(new Error('No line')));
  happen(played);
  expect(shown()).toEqual(before);
  await new Promise(setImmediate);
  expect(shown()).toEqual(before);

  answerWith(async () => [pump, { ...valve, title: 'Valve, hall 3' }]);
  happen(played);
  await vi.waitFor(() => expect(shown()).toEqual(['loaded', ['Pump', 'Valve, hall 3'], ['2026']]));

  life.abort();
  answerWith(() => expect.unreachable());
  happen(played);
});

it('a cancelled call does not return with an answer that was on its way', async () => {
  const { agenda, answerWith, shown } = setUp();
  await agenda.requestAgenda();
  let arrive = (_calls: ScheduledCall[]) => {};
  answerWith(() => new Promise((resolve) => (arrive = resolve)));
  agenda.refresh();
  answerWith(async () => [valve]);
  await agenda.requestRemoveCall('Pump');
  arrive([pump, valve]);
  await vi.waitFor(() => expect(shown()).toEqual(['loaded', ['Valve'], ['2026']]));
});

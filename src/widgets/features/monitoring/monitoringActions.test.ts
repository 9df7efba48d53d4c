// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';

import { startWidgets } from '../../app/testing.ts';
import { createMonitoringActions, exportParams } from './monitoringActions.ts';
import { monitoringSlice } from './monitoringSlice.ts';

process.env.TZ = 'Europe/Berlin';

function start() {
  const asked: { address: URL; answer(body: unknown, status?: number): Promise<unknown> }[] = [];
  vi.stubGlobal(
    'fetch',
    (address: string) =>
      new Promise<Response>((end) =>
        asked.push({
          address: new URL(address),
          answer(body, status = 200) {
            end(Response.json(body, { status }));
            // All that follows from it runs before the next task.
            return new Promise(setImmediate);
          },
        }),
      ),
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const { widgets } = startWidgets();
  const actions = widgets.service(createMonitoringActions);
  return { actions, asked, held: () => monitoringSlice.of(widgets.widgetsStore.getState()) };
}

it('asks for the period by local dates, and for each filter by the list of its teams', () => {
  const { actions, asked } = start();
  actions.setFilterStartDate({ filterStartDate: new Date('2024-03-30T23:00:00Z') });
  actions.setFilterEndDate({ filterEndDate: new Date('2024-03-31T21:59:59.999Z') });
  const team = (id: string) => ({ id, name: id });
  actions.setSelectableTeamFilters([
    { id: '1', selectedTeams: [team('a'), team('b')] },
    { id: '2', selectedTeams: [team('c')] },
  ]);
  void actions.updateSessionDetails();
  expect([...asked[0]!.address.searchParams]).toEqual([
    ['startDate', '2024-03-31T00:00:00+01:00'],
    ['endDate', '2024-03-31T23:59:59+02:00'],
    ['teams[]', '["a","b"]'],
    ['teams[]', '["c"]'],
  ]);
});

it('a late answer leaves the newer one alone, and its failure is told to nobody', async () => {
  const { actions, asked, held } = start();
  void actions.updateSessionStatistics();
  void actions.updateSessionStatistics();
  void actions.updateSessionStatistics();
  await asked[2]!.answer({ numberOfCalls: 3 });
  await asked[0]!.answer({ numberOfCalls: 1 });
  await asked[1]!.answer({}, 500);
  expect([held().sessionStatistics, actions.loads.get()]).toEqual([{ numberOfCalls: 3 }, {}]);
});

it.each([
  ['a fault', {}, 500],
  ['an answer that is no list', { error: 'busy' }, 200],
])('after %s the figures stay, and people are told', async (_, body, status) => {
  const { actions, asked, held } = start();
  void actions.updateSessionDetails();
  await asked[0]!.answer([{ startDate: '2024-03-31' }]);
  void actions.updateSessionDetails();
  await asked[1]!.answer(body, status);
  expect(held().sessions.data).toEqual([{ startDate: '2024-03-31' }]);
  expect(actions.loads.get().updateSessionDetails).toBe('failed');
});

it('odd entries of a list are left out', async () => {
  const { actions, asked, held } = start();
  void actions.updateSessionDetails();
  await asked[0]!.answer([null, 3, { numberOfParticipants: 2 }]);
  void actions.updateLiveUserStatistics();
  await asked[1]!.answer({ registered: null, anonymous: [null, { name: '1' }] });
  expect(held().sessions.data).toEqual([{ numberOfParticipants: 2 }]);
  expect(held().userStatistics.live).toEqual({ anonymous: [{ name: '1' }] });
});

it('the file holds the sessions on screen, whatever was chosen since', () => {
  const params = { startDate: '2026-11-19T00:00:00+01:00', endDate: '2026-11-20T23:59:59+01:00' };
  const written = new URLSearchParams(exportParams({ ...params, teams: [['a&b', 'c']] }));
  expect(Object.fromEntries(written)).toEqual({
    startDate: '2026-11-18T23:00:00.000Z',
    endDate: '2026-11-20T22:59:59.000Z',
    'teams[]': '["a&b","c"]',
  });
  expect(exportParams({ ...params, startDate: 'yesterday', teams: [] })).toBeUndefined();
});

it('further statistics go into the state as the server names them, and a refusal leaves them', async () => {
  const { actions, asked, held } = start();
  void actions.updateAverageSessionDuration({ days: 3 });
  expect(String(asked[0]!.address)).toContain('/api/monitoring/averageSessionDuration?days=3');
  expect(held().requestUpdateAverageSessionDurationInProgress).toBe(true);
  await asked[0]!.answer({ success: true, data: { averageSessionDuration: 12 } });
  void actions.updateAverageSessionDuration();
  await asked[1]!.answer({ success: false, error: 'none' });
  expect(held()).toMatchObject({
    averageSessionDuration: 12,
    error: true,
    requestUpdateAverageSessionDurationInProgress: false,
  });
});

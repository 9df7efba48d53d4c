// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it } from 'vitest';

import { CALL_NOTES_LIMITS } from '../../../../protocol/conference.ts';
import type { RemoteServiceConfig } from '../../../../protocol/connection.ts';
import { settingsSlice } from '../../../app/settings/settingsSlice.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import { createUnconfirmed } from '../unconfirmed.ts';
import ConferenceNotes from './ConferenceNotes.tsx';

const information = { title: null, description: 'Leaks', tags: ['pump'] };
const writer = member('Eve', { skills: { conference_notes_edit: [], conference_notes_save: [] } });

async function show(
  ref_data: RemoteServiceConfig['ref_data'] = { title: {}, description: {}, tags: {} },
  keptWork?: object,
  callID = 'C1',
) {
  const call = { callID, information, ...connected(writer) };
  const shown = await showPart(<ConferenceNotes />, call, {}, { keptWork });
  shown.widgets.service(createUnconfirmed);
  const configure = settingsSlice.action('SETTINGS/SETTINGS_SERVICE_REMOTE_SERVICE', {
    remoteService: { ref_data },
  });
  act(() => void shown.widgets.widgetsStore.dispatch(configure));
  return shown;
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

it('shows the configured fields and who edits; editing needs both permissions', async () => {
  const { update } = await show({ tags: { enabled: false } });
  update({
    information: { ...information, editor: 'Carl' },
    ...connected(member('Eve', { skills: { conference_notes_edit: [] } })),
  });
  expect(document.body.textContent).toBe('Tags: pumpCurrently being edited by Carl. ');
});

const title = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Title' }).value;
const names = (sent: unknown[][]) => sent.map(([name]) => name);

it("saves what was typed on top of another's save, and stays open until the call holds it", async () => {
  const { sent, update } = await show();
  await userEvent.click(button('Edit'));
  expect(button('Update').disabled).toBe(true);
  await userEvent.keyboard('Pump 4');
  update({ information: { title: 'Other', description: '', tags: ['oil'] } });
  expect(screen.getByRole('status').textContent).toBe('Saved by others meanwhile: Other');
  await userEvent.type(screen.getByRole('combobox'), 'seal');
  await userEvent.click(button('Update'));
  const notes = { title: 'Pump 4', description: '', tags: ['oil', 'seal'] };
  expect(sent()).toEqual([
    ['conference_notes_edit', 'me', {}],
    ['conference_notes_save', 'me', { ...notes, before: { title: 'Other', description: '', tags: ['oil'] } }],
  ]);
  expect(title()).toBe('Pump 4');
  update({ information: notes });
  expect(document.activeElement).toBe(button('Edit'));
});

it.each([
  ['goes out again', information, true],
  ["does not replace another's", { ...information, title: 'Other' }, false],
])('a save that was lost with the line %s', async (_, held, isRepeated) => {
  const { sent, update, shell, server } = await show();
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  await userEvent.click(button('Update'));
  act(() => (server.send('disconnect'), shell.send('register')));
  server.heard.length = 0;
  update({ information: held });
  expect(names(sent()).includes('conference_notes_save')).toBe(isRepeated);
  expect(title()).toBe('Pump 4');
});

it.each([
  ['refuses them', true, 'Leaks'],
  ['keeps only their beginning', false, 'Leaks at'],
])('says so when the call %s, and closes once they are taken', async (_, isRefused, held) => {
  const { update, server } = await show();
  await userEvent.click(button('Edit'));
  const field = screen.getByRole('textbox', { name: 'Description' });
  await userEvent.type(field, ' at valve 4');
  await userEvent.click(button('Update'));
  const refusal = { name: 'error', params: { action: 'conference_notes_save' } };
  if (isRefused) act(() => server.send('conference:action-response', refusal));
  update({ information: { ...information, description: held } });
  expect(screen.getByRole('status').textContent).toMatch(/^Not saved yet/);
  expect(button('Update').getAttribute('aria-busy')).not.toBe('true');
  update({ information: { ...information, description: 'Leaks at valve 4' } });
  expect(document.activeElement).toBe(button('Edit'));
});

it('keeps the end of a text that is longer than the call takes', async () => {
  await show();
  await userEvent.click(button('Edit'));
  const text = 'x'.repeat(CALL_NOTES_LIMITS.title + 1);
  await userEvent.paste(text);
  expect(title()).toBe(text);
});

it('never shows what was sent from here as saved by others, and Cancel takes it back', async () => {
  const { sent, update, shell, server } = await show();
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  await userEvent.click(button('Update'));
  await userEvent.type(screen.getByRole('textbox', { name: 'Title' }), '2');
  update({ information: { ...information, title: 'Pump 4' } });
  expect([title(), screen.getByRole('status').textContent]).toEqual(['Pump 42', '']);

  await userEvent.click(button('Update'));
  await userEvent.click(button('Cancel'));
  act(() => (server.send('disconnect'), shell.send('register')));
  server.heard.length = 0;
  update({ information: { ...information, title: 'Pump 4' } });
  expect(names(sent())).not.toContain('conference_notes_save');
});

it("shows another's text that the own save has replaced, on a server that lets the last one win", async () => {
  const { update } = await show();
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  await userEvent.click(button('Update'));
  const isShown = () => screen.queryByText('Saved by others meanwhile: Other') !== null;
  update({ information: { ...information, title: 'Other' } });
  update({ information: { ...information, title: 'Pump 4' } });
  expect([title(), isShown()]).toEqual(['Pump 4', true]);
  await userEvent.click(button('Update'));
  expect(document.activeElement).toBe(button('Edit'));
});

it("says again what it holds of another's save, where the own one took that back", async () => {
  const { sent, server } = await show();
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  await userEvent.click(button('Update'));
  sent();
  [{ description: 'Shut' }, { title: 'Pump 4' }].forEach((change, place) => {
    const stateUpdates = [{ path: 'information', value: { ...information, ...change } }];
    act(() => server.send('conference:state-partial', { version: place + 2, stateUpdates }));
  });
  const both = { title: 'Pump 4', description: 'Shut', tags: ['pump'] };
  expect(sent()).toMatchObject([['conference_notes_save', 'me', both]]);
});

function keepWork() {
  const works = new Map<string, object>();
  const keptWork = {
    find: (name: string) => works.get(name),
    keep: (name: string, work: object) => works.set(name, work),
    drop: (name: string) => works.delete(name),
  };
  return { works, keptWork };
}

it('gives up by Cancel only: what was typed is there again after the drawer, and the page, were closed', async () => {
  const { works, keptWork } = keepWork();
  const first = await show({ title: {} }, keptWork);
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  first.unmount();
  expect(names(first.sent())).toEqual(['conference_notes_edit', 'conference_notes_cancel']);

  const next = await show({ title: {} }, keptWork);
  expect(title()).toBe('Pump 4');
  await userEvent.click(button('Cancel'));
  await userEvent.click(button('Edit'));
  expect([title(), works.size]).toEqual(['', 0]);
  next.unmount();
  const editAndCancel = ['conference_notes_edit', 'conference_notes_cancel'];
  expect(names(next.sent())).toEqual([...editAndCancel, ...editAndCancel]);
});

it('writing in the next call leaves what was not saved in the one before', async () => {
  const { works, keptWork } = keepWork();
  const first = await show({ title: {} }, keptWork);
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  first.unmount();

  const next = await show({ title: {} }, keptWork, 'C2');
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Valve');
  await userEvent.click(button('Cancel'));
  next.unmount();
  expect([...works.values()]).toMatchObject([{ callID: 'C1', notes: { title: 'Pump 4' } }]);
});

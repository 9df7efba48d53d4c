// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it } from 'vitest';

import type { RemoteServiceConfig } from '../../../../protocol/connection.ts';
import { settingsSlice } from '../../../app/settings/settingsSlice.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import ConferenceNotes from './ConferenceNotes.tsx';

const information = { title: null, description: 'Leaks', tags: ['pump'] };
const writer = member('Eve', { skills: { conference_notes_edit: [], conference_notes_save: [] } });

async function show(ref_data: RemoteServiceConfig['ref_data'] = { title: {}, description: {}, tags: {} }) {
  const shown = await showPart(<ConferenceNotes />, { information, ...connected(writer) });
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

it("saves what was typed, whatever another's save brings meanwhile", async () => {
  const { sent, update, unmount } = await show();
  await userEvent.click(button('Edit'));
  expect(button('Update').disabled).toBe(true);
  await userEvent.keyboard('Pump 4');
  update({ information: { title: 'Other', description: '', tags: [] } });
  await userEvent.type(screen.getByRole('combobox'), 'seal{Enter}');
  await userEvent.click(button('Update'));
  expect(document.activeElement).toBe(button('Edit'));
  unmount();
  expect(sent()).toEqual([
    ['conference_notes_edit', 'me', {}],
    ['conference_notes_save', 'me', { title: 'Pump 4', description: 'Leaks', tags: ['pump', 'seal'] }],
  ]);
});

it('gives up editing by Cancel, and by closing the drawer', async () => {
  const { sent, unmount } = await show();
  await userEvent.click(button('Edit'));
  await userEvent.keyboard('Pump 4');
  await userEvent.click(button('Cancel'));
  await userEvent.click(button('Edit'));
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Title' }).value).toBe('');
  unmount();
  const editAndCancel = ['conference_notes_edit', 'conference_notes_cancel'];
  expect(sent().map(([name]) => name)).toEqual([...editAndCancel, ...editAndCancel]);
});

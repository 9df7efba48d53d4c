// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { slice } from './store/slice.ts';
import { startWidgets } from './testing.ts';

const form = slice(
  'form',
  { title: '', isSaving: false },
  {
    // The title decides what is kept, while SAVE changes a field that the followed answer leaves
    // out.
    WRITE: (state, title: string) => ({ ...state, title }),
    SAVE: (state) => ({ ...state, isSaving: true }),
  },
);

it('hands each change of what it follows to the shell, and nothing when there is no more to keep', () => {
  const { widgets, handOver } = startWidgets();
  const shell = { find: vi.fn(() => ({ when: new Date(0) })), keep: vi.fn(), drop: vi.fn() };
  handOver({ keptWork: shell });
  const { widgetsStore, keptWork } = widgets;
  const visit = new AbortController();
  const title = () => form.of(widgetsStore.getState()).title;
  // Each call builds a new object, so follow must compare the fields: by identity, SAVE would
  // count as a change.
  keptWork.follow('call', () => (title() ? { title: title() } : null), visit);

  // 'Pump' turns null into a record, which is kept; SAVE leaves the title equal, so nothing is
  // sent; the empty title answers null, which drops the record.
  for (const step of [form.action('WRITE', 'Pump'), form.action('SAVE'), form.action('WRITE', '')])
    widgetsStore.dispatch(step);
  // Ending the visit unsubscribes, so 'Valve' reaches neither keep nor drop.
  visit.abort();
  widgetsStore.dispatch(form.action('WRITE', 'Valve'));
  expect(shell.keep.mock.calls).toEqual([['call', { title: 'Pump' }]]);
  expect(shell.drop.mock.calls).toEqual([['call']]);
  expect(keptWork.find('call')).toEqual({ when: new Date(0) });
});

// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react';
import { it } from 'vitest';

import { showScreen } from '../../instructions/testing.tsx';
import { monitoringSlice } from '../monitoringSlice.ts';
import { CallStatistics } from './CallStatistics.tsx';

it('whoever returns to the overview or the details finds the figures of now', async () => {
  let count = 0;
  const { widgets } = await showScreen(<CallStatistics />, {
    'GET monitoring/calls/usage': () => ({ numberOfCalls: 4711 + count++ }),
    'GET monitoring/calls/list': () => [{ numberOfParticipants: 20 + count++ }],
  });
  const on = { enabled: true };
  const config = { call_statistic: { ...on, overview: on, session_details: on } };
  act(() => void widgets.widgetsStore.dispatch(monitoringSlice.action('RESPONSE_UPDATE_CONFIG', config)));
  for (const [tab, figure] of [
    ['Session Details', '20'],
    ['Overview', '4712'],
    ['Session Details', '22'],
  ] as const) {
    fireEvent.click(screen.getByRole('tab', { name: tab }));
    await screen.findByText(figure);
  }
});

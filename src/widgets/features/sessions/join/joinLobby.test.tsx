// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';

import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import plugin from '../plugin.ts';
import { JoinLobby } from './JoinLobby.tsx';
import type { InvitedCall } from './joinSlice.ts';

afterEach(cleanup);

/** As after a look at another page, or when the phone has closed this one. */
function openLobby(callID: string) {
  cleanup();
  const { widgets } = startWidgets(plugin);
  const call = { callID, startDate: new Date().toISOString() } as InvitedCall;
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <JoinLobby call={call} inviteID="i" now={Date.now()} />
      </Provider>
    </WidgetsContext>,
  );
  return screen.getByRole<HTMLInputElement>('textbox');
}

test('a guest who comes before anybody can let them in writes their name once for a call', () => {
  fireEvent.change(openLobby('c'), { target: { value: 'Mary Ann ' } });
  expect(['c', 'another', 'c'].map((callID) => openLobby(callID).value)).toEqual([
    'Mary Ann ',
    '',
    'Mary Ann ',
  ]);
});

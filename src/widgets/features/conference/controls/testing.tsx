/** For tests: one part of the conference screen on the real core, in English, with a server that the test plays. */
import { act, cleanup, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { onTestFinished, vi } from 'vitest';

import type { ConferenceState, Participant, SentAction } from '../../../../protocol/conference.ts';
import { KitContext, useKit, type Kit } from '../../../../ui/kit.ts';
import { startWidgets } from '../../../app/testing.ts';
import { useTexts, WidgetsContext } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { initialConference } from '../conferenceSlice.ts';
import plugin from '../plugin.ts';

/** A regular member, whose id is the name in small letters. The tests look through Eve's eyes. */
export const member = (name: string, change: Partial<Participant> = {}): Participant => ({
  ...initialConference.currentParticipant,
  id: name.toLowerCase(),
  name,
  roles: ['regular'],
  ...change,
});

export const towards = (...roles: string[]) => roles.map((content) => ({ type: 'role' as const, content }));

export const connected = (...participants: Participant[]) => ({ activeArea: { features: [], participants } });

function WithKit({ kit, children }: { kit: Partial<Kit>; children: ReactNode }) {
  return <KitContext value={{ ...useKit(), t: useTexts(), ...kit }}>{children}</KitContext>;
}

export async function showPart(
  part: ReactNode,
  first: Partial<ConferenceState> = {},
  kit: Partial<Kit> = {},
  handedOver: object = {},
) {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  onTestFinished(cleanup);
  const { widgets, shell, server, handOver } = startWidgets(plugin);
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new Error('No server'));
  handOver({ socketUser: { email: 'eve', name: 'Eve' }, ...handedOver });
  await widgets.translationService.dynamicallyImportTranslations('en');
  const { callID = 'C1' } = first;
  shell.send('conference-information', { callID });
  widgets.service(createConference).joinConference();

  let state: ConferenceState = { ...initialConference.call, callID, ...connected(member('Eve')) };
  const update = (change: Partial<ConferenceState>) => {
    state = { ...state, ...change };
    act(() => server.send('conference:state-complete', { version: 1, state }));
  };
  update(first);
  server.heard.length = 0;

  const { unmount } = render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <WithKit kit={kit}>{part}</WithKit>
      </Provider>
    </WidgetsContext>,
  );

  return {
    widgets,
    shell,
    server,
    update,
    unmount,
    deliver: (name: string, params: object) =>
      act(() => server.send('conference:action-response', { name, params })),
    /** The actions that the server got since the last look, each with name, destination and params. */
    sent: () =>
      server.heard.splice(0).map(([, { action }]) => {
        const { name, destination, params } = action as SentAction;
        return [name, destination, params];
      }),
  };
}

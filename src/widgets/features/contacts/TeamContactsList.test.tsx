// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, it, vi } from 'vitest';

import type { TeamRecord } from '../../../protocol/user.ts';
import { startWidgets } from '../../app/testing.ts';
import { createTranslationService } from '../../app/translations.ts';
import { WidgetsContext } from '../../app/useWidgets.ts';
import { showScreen } from '../instructions/testing.tsx';
import { TeamContactsList } from './TeamContactsList.tsx';

afterEach(cleanup);

const person = (name: string) => ({ _id: name.toLowerCase(), name, email: `${name}@example.com` });
const [anna, luca, mei, omar] = ['Anna', 'Luca', 'Mei', 'Omar'].map(person) as [
  Person,
  Person,
  Person,
  Person,
];
type Person = ReturnType<typeof person>;

const teams = [
  { _id: 'north', name: 'North', user: [anna, luca] },
  { _id: 'south', name: 'South', user: [luca, mei] },
];

async function show(others: { disabledUsers?: Person[]; unknownUsers?: Person[] } = {}) {
  const translationService = createTranslationService(async () => ({
    'reusable.list.contactsList.allTeamUsers': 'All',
    'reusable.list.contactsList.disabledTeamUsers': 'Others',
  }));
  await translationService.dynamicallyImportTranslations('en');
  const { widgets } = startWidgets();
  const { widgetsStore: store, userActions } = widgets;
  const onChange = vi.fn<(user: Person) => void>();
  render(
    <WidgetsContext value={{ ...widgets, translationService }}>
      <Provider store={store}>
        <TeamContactsList header="Assigned" selected={['luca', 'omar']} {...others} onChange={onChange} />
      </Provider>
    </WidgetsContext>,
  );
  const setTeams = (teams: TeamRecord[]) => act(() => store.dispatch(userActions.updateTeams({ teams })));
  return { onChange, setTeams };
}

const people = () =>
  screen.queryAllByRole<HTMLInputElement>('checkbox').map((box) => {
    const name = box.getAttribute('aria-label')!.split(',')[0]!;
    return `${name}${box.checked ? ' ✓' : ''}${box.disabled ? ' fixed' : ''}`;
  });

function choose(group: string) {
  fireEvent.mouseDown(screen.getByRole('combobox'));
  fireEvent.click(screen.getByRole('option', { name: new RegExp(group) }));
}

it('shows colleagues who have come since the page was opened', async () => {
  const list = <TeamContactsList selected={[]} onChange={() => {}} />;
  await showScreen(list, { 'GET users/me/teams': teams });
  await screen.findByRole('checkbox', { name: /^Anna/ });
});

it('waits for the teams, then lists each member once, and by group', async () => {
  const { onChange, setTeams } = await show({ disabledUsers: [mei, omar] });
  expect(document.querySelector('.spinner.small')).toBeTruthy();
  setTeams(teams);
  expect(people()).toEqual(['Anna', 'Luca ✓', 'Mei ✓ fixed']);
  fireEvent.click(screen.getByText('Anna'));
  fireEvent.click(screen.getByText('Mei'));
  expect(onChange.mock.calls).toEqual([[anna]]);
  choose('Others');
  expect(people()).toEqual(['Mei ✓ fixed', 'Omar ✓ fixed']);
  choose('South');
  expect(people()).toEqual(['Luca ✓', 'Mei ✓ fixed']);
  setTeams([{ ...teams[1]!, user: [anna] }]);
  expect(people()).toEqual(['Anna']);
});

it('takes somebody off who has left all the teams', async () => {
  const { onChange, setTeams } = await show({ unknownUsers: [omar] });
  setTeams(teams);
  choose('Others');
  expect(people()).toEqual(['Omar ✓']);
  fireEvent.click(screen.getByText('Omar'));
  expect(onChange.mock.calls).toEqual([[omar]]);
});

it('who has no name stands there by their address', async () => {
  const { setTeams } = await show();
  const nameless = { _id: 'zoe', email: 'zoe@example.com' } as Person;
  setTeams([{ _id: 'north', name: 'North', user: [anna, nameless] }]);
  expect(people()).toEqual(['Anna', 'zoe@example.com']);
});

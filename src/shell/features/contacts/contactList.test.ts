// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { ContactPresence } from '../../../protocol/connection.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import { createContactList, hasTooMany } from './contactList.ts';

const PATH = 'GET /api/users/me/contacts';
const COUNT = `${PATH}/metadata`;
const BY_NAME = `${PATH}?groupBy=alphabetical`;
const BY_TEAM = `${PATH}?groupBy=team`;
const SKILLS = 'GET /api/customField/';

const kim = { K: [{ _id: 'kim', name: 'Kim', email: 'kim@example.com' }] };
const lee = { 'Team 1': [{ _id: 'lee', name: 'Lee', email: 'lee@example.com' }] };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
});

const somebody = { email: 'kim@example.com' } as ContactPresence;

async function setUp(answers: Record<string, unknown> = {}, count = 100) {
  const {
    shell,
    requests,
    said,
    answers: current,
  } = await testShell({
    user: { role: 'expert' },
    features: ['SKILLS'],
    answers: {
      [COUNT]: { count },
      [BY_NAME]: kim,
      [BY_TEAM]: lee,
      [SKILLS]: [{ _id: 'f1', color: 'FFCC00' }],
      ...answers,
    },
  });
  const { broadcasts } = shell;
  const list = createContactList(shell);
  const end = list.start();
  await settle();
  const asked = () => requests.splice(0).map(({ call }) => call);
  return {
    list,
    end,
    asked,
    auth: shell.auth,
    broadcasts,
    said,
    answers: current,
    shown: () => list.state.get(),
  };
}

it('loads 101 contacts only for a search', async () => {
  const { list, asked, shown } = await setUp({}, 101);
  expect([hasTooMany(shown()), asked()]).toEqual([true, [COUNT]]);
  list.changeGrouping('team');
  list.search('l');
  expect([hasTooMany(shown()), asked()]).toEqual([false, []]);
  vi.advanceTimersByTime(900);
  list.search('le');
  vi.advanceTimersByTime(100);
  await settle();
  expect(shown().contacts).toEqual(lee);
  asked();
  list.search('');
  expect([hasTooMany(shown()), asked()]).toEqual([true, []]);
});

it('shows the new colleagues of whoever is moved to another team, and asks nothing after a sign-out', async () => {
  const { answers, asked, auth, shown } = await setUp();
  answers[BY_NAME] = lee;
  auth.setCurrentUser({ role: 'expert', team: 'other' });
  await settle();
  expect(shown().contacts).toEqual(lee);
  asked();
  auth.setCurrentUser({});
  await settle();
  expect(asked()).toEqual([]);
});

it('keeps the rows until the news are there, and asks again for what came meanwhile', async () => {
  const { asked, broadcasts, answers, shown } = await setUp();
  const { answer, arrive } = lateAnswer();
  answers[BY_NAME] = answer;
  asked();
  broadcasts.send('connection:userConnected', somebody);
  await settle();
  broadcasts.send('connection:userDisconnected', somebody);
  broadcasts.send('availabilty:updated');
  expect([shown().contacts, asked()]).toEqual([kim, [COUNT, BY_NAME]]);
  arrive({});
  await settle();
  expect([shown().contacts, asked()]).toEqual([{}, [COUNT, BY_NAME]]);
});

it('drops the answer for a former grouping', async () => {
  const { list, answers, shown } = await setUp();
  const { answer, arrive } = lateAnswer();
  answers[BY_TEAM] = answer;
  list.changeGrouping('team');
  list.changeGrouping('alphabetical');
  await settle();
  arrive(lee);
  await settle();
  expect(shown().contacts).toEqual(kim);
});

it('shows contacts without their skills rather than not at all', async () => {
  const { shown, said } = await setUp({ [SKILLS]: 500 });
  expect(shown()).toMatchObject({ contacts: kim, skills: [], hasFailed: false });
  expect(said).not.toHaveBeenCalled();
});

it('says when it cannot load, and recovers with the next news', async () => {
  const { broadcasts, answers, shown, said } = await setUp({ [BY_NAME]: 500 });
  expect(shown()).toMatchObject({ contacts: null, hasFailed: true });
  expect(said).toHaveBeenCalledWith({ text: 'general.label.error', type: 'error' });
  answers[BY_NAME] = kim;
  broadcasts.send('connection:userConnected', somebody);
  await settle();
  expect(shown()).toMatchObject({ contacts: kim, hasFailed: false });
});

it('asks nothing more once it has ended', async () => {
  const { list, end, asked, broadcasts } = await setUp({}, 101);
  list.search('k');
  end();
  asked();
  broadcasts.send('availabilty:updated');
  vi.advanceTimersByTime(2000);
  await settle();
  expect(asked()).toEqual([]);
});

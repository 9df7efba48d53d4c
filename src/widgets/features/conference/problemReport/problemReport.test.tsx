// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Suspense } from 'react';
import { expect, it } from 'vitest';

import type { Participant } from '../../../../protocol/conference.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import { ProblemReportRequest } from './ProblemReportRequest.tsx';
// Loaded ahead, so that no test waits for the compiler.
import './ProblemReportDialog.tsx';

const asker = member('Eve', { skills: { problem_report: towards('regular') } });
const [carl, zoe] = [member('carl'), member('Zoe')];
const abort = ['problem_report_abort', 'me', {}];

async function show(...participants: Participant[]) {
  const part = (
    <Suspense>
      <ProblemReportRequest />
    </Suspense>
  );
  const { shell, ...shown } = await showPart(part, connected(...participants));
  async function ask() {
    await act(async () => shell.send('conference:problem-report', {}));
    return screen.findByRole<HTMLTextAreaElement>('textbox', { name: 'Comments' });
  }
  const ownReports = () =>
    shell.heard
      .filter(({ eventName }) => eventName === 'conference:receive_problem_report')
      .map(({ content }) => content);
  return { ...shown, ask, ownReports };
}

const send = () => userEvent.click(screen.getByRole('button', { name: 'Send' }));

it.each([
  ['who is alone', [asker]],
  ['without the permission', [member('Eve'), carl]],
])('lets a member %s report for themselves, again and again', async (_, participants) => {
  const { ask, sent, ownReports } = await show(...participants);
  await userEvent.type(await ask(), 'No sound');
  expect(screen.queryByRole('checkbox')).toBeNull();
  await send();
  await ask();
  await send();
  expect([ownReports(), sent()]).toEqual([
    ['No sound', ''],
    [abort, abort],
  ]);
});

it('asks those who are ticked and still there', async () => {
  const { ask, sent, update, ownReports } = await show(zoe, asker, carl);
  const comments = await ask();
  await send();
  expect(sent()).toEqual([]);

  await userEvent.type(comments, 'Echo');
  expect(screen.getAllByRole('checkbox').map((box) => box.parentElement?.textContent)).toEqual([
    'carl',
    'Eve (Me)',
    'Zoe',
  ]);
  for (const name of ['Zoe', 'carl', 'Eve (Me)']) await userEvent.click(screen.getByText(name));
  update(connected(zoe, asker));
  await send();
  expect(sent()).toEqual([['problem_report', ['zoe', 'eve'], { comments: 'Echo', inquirer: 'eve' }]]);
  expect([ownReports(), screen.queryByRole('dialog')]).toEqual([[], null]);
});

import { afterAll, beforeAll, expect, test } from 'vitest';

import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { buttonOf, cardOf, chooseOnCard, downloaded, press, screenOf, sees } from '../roads/runRoads.ts';

const EXAM = 'Gearbox exam';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const restAs = async (name: string) => restOf(platform, await tokenOf(platform, name));

const rename = async (account: string, name: string) =>
  (await restAs(account))('PUT /api/users/me', { body: { name, language: 'en' } });

/** A course whose first attempt the technician fails: only the question that must be right is. */
async function failExam() {
  const expert = await restAs('expert');
  const {
    _id,
    creator: _creator,
    date: _date,
    ...like
  } = (await expert('GET /api/training/')).courses.find((course) => course._id === 'gearbox-care')!;
  const lessons = [{ lessonRef: 'gearbox-check', passInPercent: { active: false, percent: 70 } }];
  const course = {
    ...like,
    title: { en: EXAM },
    lessons,
    dependencies: [],
    sharedWithUsers: ['technician'],
    passInPercent: { active: true, percent: 100 },
    unknownUsers: [],
    finalized: true,
    note: false,
  };
  await expert('POST /api/training/', { body: { course } });
  const { courses } = await expert('GET /api/training/');
  const { _id: id } = courses.find(({ title }) => title.en === EXAM)!;

  const technician = await restAs('technician');
  await technician('POST /api/training/progress/:id', { id });
  const answers = [{ stepId: 'stored-gearbox-check-2', answers: ['gearbox-check-2-1'] }];
  const currentMultipleChoice = { instructionId: 'gearbox-check', answers };
  const progress = { currentInstruction: null, currentStep: -1, currentMultipleChoice };
  const { trainingFailed } = await technician('POST /api/training/progress/:id', { id, body: { progress } });
  expect(trainingFailed).toBe(true);
}

test('a trainee starts what may be started, repeats what was failed, and reads the result', async () => {
  await failExam();
  const technician = await arrive(platform, { as: 'technician', width: 360, height: 740 });
  const { page, widgets } = technician;
  await technician.visit('/training');
  await widgets.getByRole('img', { name: 'Completed: 1' }).waitFor();
  await inspect(screenOf(technician), 'the statistics');
  await widgets.getByRole('tab', { name: 'My trainings' }).click();
  const startOf = (title: string, name = 'Start') => cardOf(technician, title).getByRole('button', { name });
  await startOf('Gearbox care', 'Continue').waitFor();
  await inspect(screenOf(technician), 'the courses');
  expect(await startOf('Hydraulics service').isEnabled()).toBe(true);
  expect(await startOf('Certificate for line 4').isEnabled()).toBe(false);
  await startOf('Certificate for line 4', 'Prerequisites').click();
  await widgets.getByRole('dialog').getByRole('button', { name: 'Continue' }).waitFor();
  await inspect(screenOf(technician), 'the prerequisites');
  await press(technician, 'Close');

  const [result] = await Promise.all([
    page.waitForEvent('popup'),
    startOf('Safety at the press', 'Results').click(),
  ]);
  await result.waitForURL(({ protocol }) => protocol === 'blob:', { waitUntil: 'commit' });
  const head = (address: string) => fetch(address).then(async (file) => (await file.text()).slice(0, 5));
  expect(await screenOf(technician).evaluate(head, result.url())).toBe('%PDF-');
  await result.close();

  await startOf(EXAM).click();
  await sees(technician, EXAM);
  await widgets.getByText('Inspect the gearbox').waitFor();
  expect(await widgets.getByText(/not completed/).count()).toBe(0);
});

test('a trainer finds people of every script in a protocol, and exports what the search left', async () => {
  await rename('technician', 'Ülkü Şahin');
  await rename('amara.haddad', '王');
  const expert = await arrive(platform, { as: 'expert' });
  const { page, widgets } = expert;
  await expert.visit('/training');
  await widgets.getByRole('tab', { name: 'Management' }).click();
  await page.route('**/training/courseProtocol/*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await chooseOnCard(expert, 'Gearbox care', 'Info');
  await press(expert, 'Try again');
  await widgets.getByText('1–5 of 21').waitFor();
  expect(await buttonOf(expert, 'PDF, CSV').count()).toBe(0);
  await press(expert, 'Close');

  await widgets.getByRole('tab', { name: 'Protocols' }).click();
  await press(expert, 'User information: Gearbox care');
  const dialog = widgets.getByRole('dialog');
  await dialog.getByRole('searchbox').fill('şahin|王');
  await expect.poll(() => dialog.getByRole('row').count()).toBe(4);
  await inspect(screenOf(expert), 'the protocol');
  await dialog.getByRole('button', { name: 'Name' }).click();
  await dialog.getByRole('button', { name: 'Name' }).click();

  const exportAs = async (format: string) => {
    await press(expert, 'PDF, CSV');
    await widgets.getByRole('menuitem', { name: format }).click();
  };
  await page.route('**/export/protocol/CSV', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await exportAs('CSV');
  await widgets.getByText('An error has occurred. Please try again later.').waitFor();
  const csv = await downloaded(expert, () => exportAs('CSV'));
  const [head, ...rows] = csv.buffer.toString().trimEnd().split('\r\n');
  expect(head).toBe('\uFEFFName,E-mail,Date,Status');
  expect(rows.map((row) => row.replace(/,\d+ \w+ \d+,/, ',…,'))).toEqual([
    '王,amara.haddad@example.com,…,In progress',
    'Ülkü Şahin,technician@example.com,…,In progress',
  ]);
  const pdf = await downloaded(expert, () => exportAs('PDF'));
  expect(pdf.name).toBe('trainings-protocol-assignments of gearbox care.pdf');
  expect(pdf.buffer.subarray(0, 5).toString()).toBe('%PDF-');
});

test('a protocol that is exported in the phone app is whole on the phone', async () => {
  const expert = await arrive(platform, {
    as: 'expert',
    host: 'android',
    width: 360,
    height: 740,
    standIns: [shareSheet],
  });
  await expert.visit('/training');
  await expert.widgets.getByRole('tab', { name: 'Protocols' }).click();
  await press(expert, 'User information: Gearbox care', 'PDF, CSV');
  await expert.widgets.getByRole('menuitem', { name: 'CSV' }).click();
  const stored = () =>
    expert.page.evaluate(async () => {
      const [[address, content] = []] = window.standIns.files;
      return [address, await content?.text()];
    });
  await expect
    .poll(stored)
    .toEqual([
      expect.stringMatching(/^file:\/\/\/storage\/Download\/.+\.csv$/),
      expect.stringMatching(/^Name,E-mail,Date,Status\r\n/),
    ]);
});

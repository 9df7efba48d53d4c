import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { connectClient, request, signIn as tokenOf, startSession } from '../../platform/testing.ts';
import type { ScheduledCall } from '../../src/protocol/sessions.ts';
import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import type { Person } from '../roads/person.ts';
import {
  callButton,
  callDialog,
  connect,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  readServiceNumber,
  ringAndAccept,
} from '../roads/roads.ts';

const ERIK = 'Erik Expert';
const TARA = 'Tara Technician';
const PHONE = { width: 360, height: 740 };

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const isAlone = ({ widgets }: Person) =>
  widgets.getByText('You are the only participant in this conference').first().waitFor();

test('an expert and a customer are together again at once, whoever of them went', async () => {
  const [customer, expert] = await Promise.all([arrive(platform, PHONE), arrive(platform, { as: 'expert' })]);
  const number = await readServiceNumber(customer);
  async function meet() {
    await enterServiceNumber(expert, number);
    await connect(expert);
    await Promise.all([isInConference(customer), isInConference(expert)]);
    await Promise.all([expert.seesMovingPicture(), customer.hearsTone()]);
  }
  await meet();
  await hangUpButton(expert).click();
  await isAlone(customer);
  await meet();
  await expert.page.reload();
  await isAlone(customer);
  await meet();

  await customer.page.reload();
  await isAlone(expert);
  await expert.widgets.getByRole('button', { name: 'Call again' }).click();
  await callDialog(customer, ERIK).getByRole('button', { name: 'Accept' }).click();
  await isInConference(customer);
  await Promise.all([expert.hearsTone(), customer.hearsTone()]);
});

test('colleagues who hung up, reloaded or lost the line get back to each other, also to a third', async () => {
  const line = mortalLine();
  const [expert, technician] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician', ...PHONE, standIns: [line.standIn] }),
  ]);
  async function ringBack(leaver: Person, other: Person, name: string) {
    await isAlone(other);
    await leaver.visit('/contacts');
    await callButton(leaver, name).click();
    // Nobody has to accept: the call runs.
    await isInConference(leaver);
    await Promise.all([leaver.hearsTone(), other.hearsTone()]);
  }
  await ringAndAccept(technician, expert, [TARA, ERIK]);
  await hangUpButton(expert).click();
  await ringBack(expert, technician, TARA);
  await technician.page.reload();
  await ringBack(technician, expert, ERIK);

  const third = await connectClient(platform, { token: await tokenOf(platform, 'company') });
  onTestFinished(() => void third.socket.disconnect());
  third.emit('callControl:CALLINVITE', { to: { id: 'expert@example.com' } });
  await third.next('callControl:BUSY');

  line.enterLift();
  await expert.widgets.getByRole('button', { name: 'End Call' }).click({ timeout: 60_000 });
  await expert.page.waitForURL(`${platform.address}/`);
  line.leaveLift();
  await technician.page.getByText('The call has ended.').first().waitFor();
  await ringAndAccept(expert, technician, [ERIK, TARA]);
});

test('a colleague who is fetched into a recorded call is neither heard nor seen before they agree', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const colleague = await arrive(platform, { as: 'technician', ...PHONE });
  expert.act(callID, 'request_recording', {}, 'all');
  customer.act(callID, 'recording_optin_response', { accepted: true }, 'all');
  const member = (id: string) => expert.state()?.activeArea.participants.find((one) => one.id === id);
  await expert.until(() => member(customer.serviceId)?.live.metadata.acceptedRecording);
  expert.act(callID, 'start_recording', { type: 'stream' }, 'all');
  expert.emit('callControl:MULTIPOINTCALLINVITE', { to: { id: 'technician@example.com' }, body: { callID } });
  await callDialog(colleague, ERIK).getByRole('button', { name: 'Accept' }).click();

  const question = colleague.widgets.getByRole('dialog', { name: 'Confirm recording' });
  await question.waitFor();
  expect(await colleague.sendsSound()).toBe(false);
  await question.getByRole('button', { name: 'agree' }).click();
  await expert.until(() => member('technician@example.com')?.live.audio.isConnected);
  await expect.poll(colleague.sendsSound).toBe(true);
  for (const one of [expert, customer]) one.socket.disconnect();
});

test('a guest who waits comes in with the switch that lets everybody in, and has their name the next time', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const link = `/join/${callID}/${inviteID}`;
  const guest = await arrive(platform, { at: link, ...PHONE });
  const name = guest.widgets.getByRole('textbox', { name: 'Name' });
  await name.fill('Robin');
  await name.press('Enter');
  await expert.until(() => expert.state()?.waitingArea.participants.length === 1);
  expert.act(callID, 'join_auto_allow', { isAllowedToAutoJoin: true });
  await isInConference(guest);
  await guest.visit(link);
  await expect.poll(() => name.inputValue()).toBe('Robin');
  for (const one of [expert, customer]) one.socket.disconnect();
});

test('a trainer opens the training by its link; who comes before a call opens reads when it does', async () => {
  const token = await tokenOf(platform, 'expert');
  async function plan(trainingCall: boolean, startsIn: number) {
    const startDate = Date.now() + startsIn;
    const unlockDate = new Date(startDate).toISOString();
    const targetEndDate = startDate + 3_600_000;
    const invitations = [{ user: 'technician' }];
    const body = { title: 'Pump', trainingCall, startDate, targetEndDate, unlockDate, invitations };
    const { data } = await request(platform, '/api/callControl-scheduling/', { token, body });
    const { callID, defaultInvitationID } = data as ScheduledCall;
    return `/join/${callID}/${defaultInvitationID}`;
  }
  const [trainer, colleague] = await Promise.all([
    arrive(platform, { as: 'expert', ...PHONE }),
    arrive(platform, { as: 'technician' }),
  ]);
  await trainer.visit(await plan(true, -60_000));
  await trainer.widgets.getByRole('button', { name: 'Agree' }).click();
  await isInConference(trainer);

  await colleague.visit(await plan(false, 3_600_000));
  await colleague.widgets.getByText(/You can join from \d\d/).waitFor();
  expect(await colleague.widgets.getByRole('button', { name: 'Agree' }).isDisabled()).toBe(true);
});

test('a laptop whose lid is opened leaves the phone its call', async () => {
  const lid = mortalLine();
  const laptop = await arrive(platform, { as: 'expert', standIns: [lid.standIn] });
  const token = await tokenOf(platform, 'admin');
  const online = async () => (await request(platform, '/api/connection/activeConnections', { token })).data;
  const emailId = 'expert@example.com';
  await expect.poll(online).toContainEqual(expect.objectContaining({ emailId }));
  lid.enterLift();
  const [phone, technician] = await Promise.all([
    arrive(platform, { as: 'expert', ...PHONE }),
    arrive(platform, { as: 'technician' }),
  ]);
  await ringAndAccept(phone, technician, [ERIK, TARA]);
  lid.leaveLift();
  await laptop.page.getByText('You are signed in elsewhere').waitFor();
  await Promise.all([phone.hearsTone(), technician.hearsTone()]);
  await isInConference(phone);
});

import { afterAll, beforeAll, expect, test } from 'vitest';

import { request, signIn as tokenOf, startSession } from '../../platform/testing.ts';
import type { ScheduledCall } from '../../src/protocol/sessions.ts';
import { arrive } from '../roads/arrivals.ts';
import { plays, shellOf } from '../roads/client.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import type { Person } from '../roads/person.ts';
import {
  callButton,
  callDialog,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  readServiceNumber,
  ringAndAccept,
  switchMicrophone,
} from '../roads/roads.ts';
import { openFromMenu } from '../roads/settingsRoads.ts';

const ERIK = 'Erik Expert';
const TARA = 'Tara Technician';
const PHONE = { width: 360, height: 740 };

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const isAlone = ({ widgets }: Person) =>
  widgets
    .getByText(/^You are the only participant/)
    .first()
    .waitFor();

test('a session that begins on a dying line comes about, and a customer who reloads is back in it', async () => {
  const line = mortalLine();
  const [customer, expert] = await Promise.all([
    arrive(platform, PHONE),
    arrive(platform, { as: 'expert', standIns: [line.standIn] }),
  ]);
  await enterServiceNumber(expert, await readServiceNumber(customer));
  line.slowDown(3000);
  await expert.page.keyboard.press('Enter');
  await customer.page.waitForURL(/join|conference/);
  // The news for the expert is still under way.
  line.slowDown(0);
  line.cut();
  await Promise.all([isInConference(customer), isInConference(expert)]);
  await customer.page.reload();
  await isInConference(customer);
  await Promise.all([expert.hearsTone(), customer.hearsTone()]);

  // Whoever had muted themselves before must not be heard unasked.
  await switchMicrophone(customer, false);
  await customer.page.reload();
  await isInConference(customer);
  await customer.hearsTone();
  expect(await customer.sendsSound()).toBe(false);
});

test('who lost the line while the other ended the call reads so, and can be called at once', async () => {
  const line = mortalLine();
  const [expert, technician] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician', ...PHONE, standIns: [line.standIn] }),
  ]);
  await ringAndAccept(technician, expert, [TARA, ERIK]);

  line.enterLift();
  await expert.widgets.getByRole('button', { name: 'End Call' }).click({ timeout: 60_000 });
  await expert.page.waitForURL(`${platform.address}/`);
  line.leaveLift();
  await technician.page.getByText('The call has ended.').first().waitFor();
  await ringAndAccept(expert, technician, [ERIK, TARA]);
});

test('a colleague who is fetched into a recorded call is neither heard nor seen before they agree', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const colleague = await arrive(platform, { as: 'technician', ...PHONE });
  expert.act(callID, 'request_recording', {}, 'all');
  customer.act(callID, 'recording_optin_response', { accepted: true }, 'all');
  const id = 'technician@example.com';
  const member = (id: string) => expert.state()?.activeArea.participants.find((one) => one.id === id);
  await expert.until(() => member(customer.serviceId)?.live.metadata.acceptedRecording);
  expert.act(callID, 'start_recording', { type: 'stream' }, 'all');
  expert.emit('callControl:MULTIPOINTCALLINVITE', { to: { id }, body: { callID } });
  await callDialog(colleague, ERIK).getByRole('button', { name: 'Accept' }).click();

  const question = colleague.widgets.getByRole('dialog', { name: 'Confirm recording' });
  await question.waitFor();
  expect(await colleague.sendsSound()).toBe(false);
  await question.getByRole('button', { name: 'agree' }).click();
  await expert.until(() => member(id)?.live.audio.isConnected);
  await expect.poll(colleague.sendsSound).toBe(true);

  // A member who was removed may ask to come in, and can be called again when nobody has answered.
  expert.act(callID, 'kick', { ids: [id] }, [id]);
  await colleague.page.waitForURL(`${platform.address}/`);
  await colleague.visit(`/join/${callID}/${inviteID}`);
  await question.getByRole('button', { name: 'agree' }).click();
  await colleague.widgets.getByRole('button', { name: 'Agree' }).click();
  await colleague.widgets.getByText('The join request has been sent.').waitFor();
  await colleague.widgets.getByRole('button', { name: 'Cancel' }).click();
  await expert.until(() => expert.state()?.absentArea.participants.some((one) => one.id === id));
  expert.act(callID, 'reinvite', { id });
  await callDialog(colleague, ERIK).getByRole('button', { name: 'Accept' }).click();
  await isInConference(colleague);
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

/** Resolves with the link to a scheduled call that opens when it begins. */
async function schedule(title: string, startsIn: number, trainingCall = false) {
  const startDate = Date.now() + startsIn;
  const unlockDate = new Date(startDate).toISOString();
  const targetEndDate = startDate + 3_600_000;
  const invitations = [{ user: 'technician' }];
  const body = { title, trainingCall, startDate, targetEndDate, unlockDate, invitations };
  const token = await tokenOf(platform, 'expert');
  const { data } = await request(platform, '/api/callControl-scheduling/', { token, body });
  const { callID, defaultInvitationID } = data as ScheduledCall;
  return `/join/${callID}/${defaultInvitationID}`;
}

const agree = ({ widgets }: Person) => widgets.getByRole('button', { name: 'Agree' });

test('a trainer who is alone in the training is rung by a colleague, and leaves it only by accepting', async () => {
  const [trainer, colleague] = await Promise.all([
    arrive(platform, { as: 'expert', ...PHONE }),
    arrive(platform, { as: 'company' }),
  ]);
  await trainer.visit(await schedule('Pump', -60_000, true));
  await agree(trainer).click();
  await isInConference(trainer);

  await colleague.visit('/contacts');
  const answer = async (name: string) => {
    await callButton(colleague, ERIK).click();
    await callDialog(trainer, 'Cora Company').getByRole('button', { name }).click();
  };
  await answer('Decline');
  await colleague.page.getByText('Your call was declined.').waitFor();
  await isInConference(trainer);
  await colleague.page.getByRole('button', { name: 'Go back', exact: true }).click();
  await answer('Accept');
  await isInConference(colleague);
  await Promise.all([colleague.hearsTone(), trainer.hearsTone()]);
});

test('who comes before a call opens reads when it does, and is let in by the organizer who is there', async () => {
  const link = await schedule('Weekly round', 3_600_000);
  const [organizer, colleague, guest] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
    arrive(platform, { at: link, ...PHONE }),
  ]);
  const opening = /You can join from \d\d/;
  await guest.widgets.getByText(opening).waitFor();
  expect(await agree(guest).isDisabled()).toBe(true);
  await colleague.visit(link);
  await agree(colleague).click();
  await colleague.widgets.getByText(opening).waitFor();
  expect(await agree(colleague).isEnabled()).toBe(true);

  const enter = async () => {
    await organizer.visit(link);
    await agree(organizer).click();
    await isInConference(organizer);
  };
  await enter();
  await agree(guest).click();
  await guest.widgets.getByText('The join request has been sent.').waitFor();
  await hangUpButton(organizer).click();
  const everybodyLeft = guest.widgets.getByText('Everybody has left the conference');
  await everybodyLeft.waitFor();
  await enter();
  await everybodyLeft.waitFor({ state: 'hidden' });
  await agree(guest).click();
  await organizer.widgets
    .getByRole('button', { name: /accept|allow|admit/i })
    .first()
    .click();
  await isInConference(guest);

  await agree(colleague).click();
  await colleague.widgets.getByText('The join request has been sent.').waitFor();
  await hangUpButton(organizer).click();
  await colleague.widgets.getByText(opening).waitFor();
});

test('whoever has hung up and comes back by the link is let in from within, and after a reload is in at once', async () => {
  const [expert, technician] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician', ...PHONE }),
  ]);
  await ringAndAccept(expert, technician, [ERIK, TARA]);
  const shell = await shellOf(expert.page);
  const link = await shell.evaluate(
    ({ callControl }) => `/join/${callControl.getCallID()}/${callControl.getDefaultInvitationID()}`,
  );
  const comeBack = async () => {
    await expert.page.waitForURL(`${platform.address}/`);
    await expert.visit(link);
  };
  await hangUpButton(expert).click();
  await comeBack();
  const files = await openFromMenu(technician, 'Files');
  const knock = plays(await shellOf(technician.page), 'notification');
  await agree(expert).click();
  await expert.widgets.getByText('The join request has been sent.').waitFor();
  await knock;
  await files.getByText('Erik Expert is waiting to join the call.').waitFor();
  await files.getByRole('button', { name: 'Close', exact: true }).first().click();
  await isAlone(technician);
  await technician.widgets.getByRole('button', { name: 'Accept join' }).click();
  await isInConference(expert);
  await expert.hearsTone();

  await expert.page.reload();
  await isInConference(expert);
});

test('a call goes on with the phone when the lid of the laptop is shut, and when it is opened', async () => {
  const lid = mortalLine();
  const [laptop, technician] = await Promise.all([
    arrive(platform, { as: 'expert', standIns: [lid.standIn] }),
    arrive(platform, { as: 'technician' }),
  ]);
  await ringAndAccept(laptop, technician, [ERIK, TARA]);
  lid.enterLift();
  const phone = await arrive(platform, { as: 'expert', ...PHONE });
  await phone.visit('/contacts');
  await callButton(phone, TARA).click();
  // Nobody has to accept: the call runs.
  await isInConference(phone);
  lid.leaveLift();
  await laptop.page.getByText('You are signed in elsewhere').waitFor();
  await Promise.all([phone.hearsTone(), technician.hearsTone()]);
  await isInConference(phone);
});

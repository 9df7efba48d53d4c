import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { connectClient, restOf, signIn as tokenOf, type TestClient } from '../../platform/testing.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import { firstTouch } from '../roads/firstTouch.ts';
import { openDrawer, openInvitation } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { stepTo } from '../roads/keyRoads.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  arriveAs,
  callButton,
  callDialog,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  open,
  readServiceNumber,
  ringAndAccept,
  returnFromSignOn,
  switchMicrophone,
} from '../roads/roads.ts';
import { openRun, press as pressInside, screenOf, sees } from '../roads/runRoads.ts';

const ERIK = 'Erik Expert';
const TARA = 'Tara Technician';
const CORA = 'Cora Company';
/** Two of the demo's colleagues, who are always there. */
const AIKO = 'Aiko Okafor';
const AMARA = 'Amara Fischer';

let platform: LocalPlatform;
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

/** Runs in the page: notes the sounds that loop, the desktop notices that stand and the screen that loads ahead. */
function watchAlarms() {
  const players = new Set<HTMLMediaElement>();
  const notices = new Set<object>();
  const { play } = HTMLAudioElement.prototype;
  HTMLAudioElement.prototype.play = function () {
    players.add(this);
    return play.call(this);
  };
  class Notification extends EventTarget {
    static permission = 'granted';
    // Some browsers answer so without a press, whatever was permitted.
    static requestPermission = async () => 'denied';
    constructor(_: string, { requireInteraction }: NotificationOptions) {
      super();
      if (requireInteraction) notices.add(this);
    }
    close = () => notices.delete(this);
  }
  const alarms = () => [
    ...[...players]
      .filter(({ loop, paused }) => loop && !paused)
      .map(({ src }) => /(\w+)\.mp3/.exec(src)?.[1]),
    ...[...notices].map(() => 'notice'),
    ...(document.title.includes('is calling') ? ['title'] : []),
    ...(document.querySelector('[hidden] > iframe') ? ['screen'] : []),
  ];
  Object.assign(window, { Notification, alarms });
}

async function come(name: string, equipment?: Parameters<typeof person>[1]) {
  const somebody = await person(platform.address, equipment);
  onTestFinished(somebody.leave);
  await somebody.page.addInitScript(watchAlarms);
  if (equipment?.model) await returnFromSignOn(somebody, platform.address, await tokenOf(platform, name));
  else await arriveAs(somebody, name);
  return somebody;
}

/** Somebody of whom only the line matters. */
async function client(name: string) {
  const played = await connectClient(platform, { token: await tokenOf(platform, name) });
  onTestFinished(() => void played.socket.disconnect());
  return played;
}

const PHONE = { width: 360, height: 740 };
const to = (name: string) => ({ to: { id: `${name}@example.com` } });
const alarmsOf = ({ page }: Person) =>
  expect.poll(() => page.evaluate<string[]>('alarms()'), { timeout: 10_000 });
const press = ({ page }: Person, name: string) => page.getByRole('button', { name, exact: true }).click();

async function isOnline(watcher: TestClient, name: string) {
  await watcher.until(() =>
    watcher.heard.some(
      ({ event, payload }) => event === 'connection:userConnected' && JSON.stringify(payload).includes(name),
    ),
  );
}

test('a form that somebody has half filled on a phone is back after the call that came between', async () => {
  const [expert, technician] = await Promise.all([
    come('expert'),
    come('technician', { ...PHONE, host: 'android' }),
  ]);
  const { page } = technician;
  await press(technician, 'Reachable Menu');
  await press(technician, 'Information');
  await press(technician, 'More');
  await page.getByRole('menuitem', { name: 'Report a problem' }).click();
  const report = page.getByRole('textbox', { name: 'What happened?' });
  await report.fill('It leaks');
  await ringAndAccept(expert, technician, [ERIK, TARA]);
  expect(await report.isVisible()).toBe(false);
  await hangUpButton(technician).click();
  await report.waitFor();
  expect(await report.inputValue()).toBe('It leaks');
});

test('an expert rings a technician, who shows the camera; a third is rung in, leaves and is rung back in', async () => {
  const [expert, technician, third] = await Promise.all([
    come('expert'),
    come('technician'),
    come('company'),
  ]);
  await ringAndAccept(expert, technician, [ERIK, TARA]);
  await technician.widgets.getByRole('button', { name: 'Video', exact: true, disabled: false }).click();
  await expert.seesMovingPicture();

  async function visits() {
    await press(third, 'Accept');
    await isInConference(third);
    await Promise.all([third.seesMovingPicture(), third.hearsTone()]);
    await expert.page.getByRole('dialog').waitFor({ state: 'hidden' });
    await hangUpButton(third).click();
    await third.page.waitForURL(`${platform.address}/`);
  }
  await openInvitation(expert);
  await inspect(expert.page, 'the invitation');
  await callButton(expert, CORA).click();
  // Of two windows the upper one alone has the microphone, and only the ringing can be ended there.
  await expect.poll(() => expert.page.locator('.call-strip button:visible').count()).toBe(1);
  await visits();
  await expert.widgets.getByRole('button', { name: 'Disconnected participants' }).click();
  await expert.widgets.getByRole('button', { name: 'Call again' }).click();
  await visits();
  await expert.seesMovingPicture();
});

test('however ringing ends, both are quiet again and the next call rings; a missed call is called back', async () => {
  const [expert, technician] = await Promise.all([
    come('expert'),
    come('technician', { width: 360, height: 740 }),
  ]);
  await expert.page.goto('/contacts');

  async function ring() {
    await callButton(expert, TARA).click();
    await callDialog(technician, ERIK).waitFor();
    await alarmsOf(technician).toEqual(['ringtone', 'notice', 'title', 'screen']);
    await alarmsOf(expert).toEqual(['outgoing_call', 'screen']);
  }
  async function isQuiet(...people: Person[]) {
    for (const somebody of people) {
      await somebody.page.getByRole('dialog').waitFor({ state: 'hidden' });
      await alarmsOf(somebody).toEqual([]);
    }
  }

  await ring();
  await press(technician, 'Decline');
  await expert.page.getByText('Your call was declined.').waitFor();
  await inspect(expert.page, 'the outgoing call');
  await press(expert, 'Go back');
  await isQuiet(expert, technician);

  await ring();
  await press(expert, 'Hang up');
  await isQuiet(expert, technician);

  // Nobody answers: only here may a slow inspection use up the time that it rings.
  await ring();
  expect(await technician.page.getByText('Missed call').isVisible()).toBe(false);
  await inspect(technician.page, 'the incoming call');
  await isQuiet(expert, technician);

  await ring();
  await platform.order({ network: 'cut' });
  await isQuiet(expert, technician);
  await platform.order({ network: 'restore' });
  for (const { page } of [expert, technician])
    await page.getByText('No connection').first().waitFor({ state: 'hidden' });

  const lead = await client('lead');
  await expect
    .poll(
      async () => {
        lead.emit('callControl:CALLINVITE', to('technician'));
        return callDialog(technician, 'Lea Lead').isVisible();
      },
      { timeout: 20_000, interval: 1000 },
    )
    .toBe(true);
  lead.socket.disconnect();
  await isQuiet(technician);

  await ring();
  await press(expert, 'Hang up');
  await press(technician, 'Call');
  await press(expert, 'Accept');
  await Promise.all([isInConference(expert), isInConference(technician)]);
  await isQuiet(expert, technician);
  await hangUpButton(technician).click();
  await technician.page.waitForURL(`${platform.address}/`);
});

test('Safari rings after one press, inside a screen; a muted member hears that there is a message, and the others after a lost line', async () => {
  const [expert, technician] = await Promise.all([come('expert'), come('technician', { host: 'safari' })]);
  await technician.visit('/get-service');
  // A second question for camera and microphone would lie above this.
  await technician.widgets.getByRole('textbox', { name: 'Service Number' }).click();
  await expert.visit('/contacts');
  await callButton(expert, TARA).click();
  await alarmsOf(technician).toContain('ringtone');
  await press(technician, 'Accept');
  await Promise.all([isInConference(expert), isInConference(technician)]);

  await switchMicrophone(technician, false);
  const chat = await openDrawer(expert, 'Chat');
  await chat.getByRole('textbox', { name: 'Chat input' }).fill('Press line 4 stands still');
  await expert.page.keyboard.press('Enter');
  await expect
    .poll(() => technician.page.evaluate(() => window.sounds), { timeout: 10_000 })
    .toContainEqual(expect.stringContaining('new-message'));

  const sound = technician.widgets.locator('#conference-audio');
  const stream = () =>
    sound.evaluate(({ paused, srcObject }: HTMLAudioElement) => !paused && (srcObject as MediaStream)?.id);
  const former = await stream();
  expect(former).toBeTruthy();
  await platform.order({ network: 'cut' });
  await technician.page.getByText('No connection').first().waitFor();
  await platform.order({ network: 'restore' });
  await expect.poll(stream, { timeout: 40_000 }).not.toBeOneOf([former, false, undefined]);
});

test('a running call survives a third who declines, is busy, is absent or forwards, and a second caller', async () => {
  const [expert, technician, cora] = await Promise.all([
    come('expert'),
    come('technician'),
    client('company'),
  ]);
  await ringAndAccept(expert, technician, [ERIK, TARA]);
  await openInvitation(expert);

  async function reads(text: string) {
    await expert.page.getByText(text).waitFor();
    await press(expert, 'Go back');
  }
  for (const [answer, text] of [
    ['DECLINEMULTIPOINTCALL', 'Your call was declined.'],
    ['BUSY', 'Your contact is busy.'],
  ] as const) {
    await callButton(expert, CORA).click();
    await cora.next('callControl:MULTIPOINTCALLINVITE');
    cora.emit(`callControl:${answer}`, to('expert'));
    await reads(text);
  }
  const setAbsence = async (name: string, calls_forward_to: string, from: string | null) =>
    restOf(platform, await tokenOf(platform, name))('PUT /api/users/me/availability', {
      body: { presence: null, absence: { calls_forward_to, from, until: null, message: '' } },
    });
  // She forwards to the expert himself.
  await setAbsence('lead', 'expert', new Date().toISOString());
  await client('lead');
  await callButton(expert, 'Lea Lead').click();
  await reads('Your contact is absent');

  await setAbsence('company', 'technician', null);
  // The colleague who takes her calls is in this call already.
  await callButton(expert, CORA).click();
  await callDialog(expert, CORA).waitFor({ state: 'detached' });

  // Ben was not asked into the call, as Cora was, and so isn't led in.
  const ben = await client('ben.okafor');
  ben.emit('callControl:CALLINVITE', to('expert'));
  await ben.next('callControl:BUSY');
  await Promise.all([expert.hearsTone(), technician.hearsTone()]);
});

test('a call that is accepted while the start asks for camera and microphone begins, with what was chosen there', async () => {
  const [caller, technician] = await Promise.all([client('expert'), come('technician')]);
  const { page } = technician;
  const setting = (name: string) => page.evaluate((key) => localStorage.getItem(`ngStorage-${key}`), name);
  await page.evaluate(() =>
    localStorage.setItem('ngStorage-selectedMicrophone', '{"deviceId":"unplugged","label":"Headset"}'),
  );
  await page.reload();
  const devices = page.getByRole('dialog', { name: 'Camera and microphone' });
  await devices.getByLabel('Camera', { exact: true }).selectOption({ label: 'No camera' });
  await expect
    .poll(
      async () => {
        caller.emit('callControl:CALLINVITE', to('technician'));
        return callDialog(technician, ERIK).isVisible();
      },
      { timeout: 20_000, interval: 1000 },
    )
    .toBe(true);
  await press(technician, 'Accept');
  await isInConference(technician);
  await devices.waitFor({ state: 'detached' });
  expect(await setting('selectedCamera')).toContain('NOCAMERA');
});

test('a call that comes while somebody types on a phone is not answered by the next letter', async () => {
  const [caller, { page }] = await Promise.all([client('expert'), come('technician', PHONE)]);
  const touched = firstTouch(page, '.ringing-answers button');
  caller.emit('callControl:CALLINVITE', to('technician'));
  expect(await touched).toEqual([]);
  await page.getByRole('button', { name: 'Decline', exact: true }).click();
  await caller.next('callControl:DECLINECALL');
});

test('two who ring each other at the same moment are in one call', async () => {
  const [expert, technician] = await Promise.all([come('expert'), client('technician')]);
  await expert.page.goto('/contacts');
  await callButton(expert, TARA).click();
  await technician.next('callControl:CALLINVITE');
  technician.emit('callControl:CALLINVITE', to('expert'));
  await technician.next('callControl:callJoined');
  await isInConference(expert);
});

test('on glasses a forwarded call is placed, and one refused, taken and ended, by keys', async () => {
  const expert = await client('expert');
  const glasses = await come('technician', { width: 640, height: 360, model: 'M400' });
  const { page } = glasses;
  const settled = page.locator('.ringing-answers:not(.is-settling)');
  const hasFocus = (name: string) =>
    settled.getByRole('button', { name }).and(page.locator(':focus')).waitFor();
  await isOnline(expert, 'technician');

  await press(glasses, 'Contacts');
  await callButton(glasses, 'Lea Lead').press('Enter');
  expect(await expert.next('callControl:CALLINVITE')).toMatchObject({ origin: { name: 'Lea Lead' } });
  await page.getByText('Lea Lead has calls forwarded.').waitFor();
  await hasFocus('Hang up');
  await page.keyboard.press('Enter');
  await expert.next('callControl:CALLCANCEL');
  await inspect(page, 'the contacts');

  expert.emit('callControl:CALLINVITE', to('technician'));
  await hasFocus('Accept');
  await page.keyboard.press('ArrowLeft');
  await hasFocus('Decline');
  await page.keyboard.press('Enter');
  await expert.next('callControl:DECLINECALL');

  expert.emit('callControl:CALLINVITE', to('technician'));
  await hasFocus('Accept');
  await page.keyboard.press('Enter');
  await isInConference(glasses);
  await expect
    .poll(
      async () => {
        await page.keyboard.press('ArrowRight');
        return hangUpButton(glasses).evaluate((button) => button === document.activeElement);
      },
      { timeout: 20_000 },
    )
    .toBe(true);
  await page.keyboard.press('Enter');
  await page.waitForURL((url) => !url.pathname.includes('conference'));
});

test.each(['android', 'ios'] as const)(
  'whoever hung up and calls back, or enters its number, rings the %s phone on the bench and in the pocket, and is rung by it',
  async (host) => {
    const [expert, technician] = await Promise.all([come('expert'), come('technician', { ...PHONE, host })]);
    const tell = (event: string) => technician.page.evaluate((name) => window.standIns.tell(name), event);
    const hangUp = async (somebody: Person) => {
      await hangUpButton(somebody).click();
      await somebody.page.waitForURL((url) => !url.href.includes('conference'));
    };
    const ring = async (caller: Person, name: string) => {
      await caller.visit('/contacts');
      await callButton(caller, name).click();
    };
    const accept = async (callee: Person, caller: string) => {
      await callDialog(callee, caller).getByRole('button', { name: 'Accept' }).click();
      await Promise.all([isInConference(expert), isInConference(technician)]);
      await Promise.all([expert.hearsTone(), technician.hearsTone()]);
    };
    await ring(expert, TARA);
    await accept(technician, ERIK);

    await hangUp(expert);
    await ring(expert, TARA);
    await callDialog(technician, ERIK).waitFor();
    // The iPhone app leaves its sounds to the phone.
    if (host === 'android') await alarmsOf(technician).toContain('ringtone');
    await accept(technician, ERIK);

    await hangUp(technician);
    await ring(technician, ERIK);
    await callDialog(expert, TARA).waitFor();
    // A look into another app ends the ringing.
    await tell('pause');
    await expert.page.getByText(`${TARA} is no longer available.`).waitFor();
    await tell('resume');
    await ring(technician, ERIK);
    await accept(expert, TARA);

    await hangUp(expert);
    const isWoken = (times: number) =>
      vi.waitFor(async () => {
        expect(await readdir(join(platform.data, 'pushes'))).toHaveLength(times);
        // Unlocked, without a touch on the push message.
        await tell('resume');
      }, 10_000);
    await tell('pause');
    await ring(expert, TARA);
    await isWoken(1);
    await accept(technician, ERIK);

    // Whoever has read the number out locks the phone.
    await hangUp(technician);
    const number = await readServiceNumber(technician);
    await tell('pause');
    await enterServiceNumber(expert, number);
    await expert.page.keyboard.press('Enter');
    await isWoken(2);
    await accept(technician, ERIK);
  },
);

test('an expert who has hung up and enters the number again is in once the customer, whose phone rings, accepts', async () => {
  const [customer, expert] = await Promise.all([person(platform.address, PHONE), come('expert')]);
  onTestFinished(customer.leave);
  await customer.page.addInitScript(watchAlarms);
  await open(customer);
  const number = await readServiceNumber(customer);
  const isConnected = async () => {
    await Promise.all([isInConference(customer), isInConference(expert)]);
    await Promise.all([customer.hearsTone(), expert.hearsTone()]);
  };
  const enterNumber = async () => {
    await enterServiceNumber(expert, number);
    await expert.page.keyboard.press('Enter');
  };
  await enterNumber();
  await isConnected();
  for (const answer of ['Accept', 'Decline']) {
    await hangUpButton(expert).click();
    await expert.page.waitForURL((url) => !url.href.includes('conference'));
    await enterNumber();
    await callDialog(customer, ERIK).waitFor();
    await alarmsOf(customer).toContain('ringtone');
    await press(customer, answer);
    if (answer === 'Accept') await isConnected();
  }
  await expert.widgets.getByText('Your call was declined.').waitFor();
});

test('a phone whose app is closed is woken, enters the call without ringing, whatever update waits, and shares its link', async () => {
  const phone = { host: 'android' as const, width: 360, height: 740, standIns: [shareSheet] };
  const [technician, expert] = await Promise.all([come('technician'), come('expert', phone)]);
  const contacts = restOf(platform, await tokenOf(platform, 'technician'));
  await expect
    .poll(async () => {
      const groups = await contacts('GET /api/users/me/contacts?groupBy=:groupBy', {
        groupBy: 'alphabetical',
      });
      const known = Object.values(groups).flat();
      return known.find(({ email }) => email === 'expert@example.com')?.onlineStatus?.hasPush;
    })
    .toBe(true);
  await expert.page.evaluate(() => window.standIns.publishPages());
  await expert.page.goto('about:blank');

  await technician.visit('/contacts');
  await callButton(technician, ERIK).click();
  const { additionalData } = await vi.waitFor(async () => {
    const [file = ''] = await readdir(join(platform.data, 'pushes'));
    return JSON.parse(await readFile(join(platform.data, 'pushes', file), 'utf8')) as {
      additionalData: object;
    };
  }, 10_000);
  await expert.visit('/');
  await expert.page.evaluate((data) => window.standIns.pressPush('call_accept', data), additionalData);
  await Promise.all([isInConference(technician), isInConference(expert)]);
  await technician.hearsTone();

  await openInvitation(expert);
  await press(expert, 'Share');
  const [shared] = await expert.page.evaluate(() => window.standIns.shared);
  expect(shared?.url).toMatch(new RegExp(`^${platform.address}/join/[^/]+/[^/]+$`));

  // The call goes before the newer pages.
  expect(await expert.page.evaluate(() => window.standIns.installedPages())).toBe(0);
});

test('an expert starts a group call, and two colleagues follow the invitation, one of them by the keys of glasses', async () => {
  const [expert, technician, glasses] = await Promise.all([
    come('expert'),
    come('technician'),
    come('company', { width: 640, height: 360, model: 'M400' }),
  ]);
  await expert.page.getByText('Group call').first().click();
  for (const name of [TARA, CORA]) await expert.page.getByRole('checkbox', { name }).click();
  await press(expert, 'Start group call');
  // The invitation shows for a few seconds only.
  await Promise.all([
    press(technician, 'Join'),
    stepTo(glasses, 'Join').then(() => glasses.page.keyboard.press('Enter')),
  ]);
  await Promise.all([isInConference(expert), isInConference(glasses)]);
  await technician.widgets.getByRole('button', { name: 'Agree' }).click();
  await isInConference(technician);
  await technician.hearsTone();
});

test('whoever follows an instruction on full screen sees who rings, and goes on with the step', async () => {
  const [caller, technician] = await Promise.all([client('expert'), come('technician')]);
  await openRun(technician, 'Change the hydraulic filter');
  await pressInside(technician, 'Start');
  await technician.widgets.getByRole('checkbox').check();
  await pressInside(technician, 'Next', 'Fullscreen mode');
  const isOnFullscreen = () => technician.page.waitForFunction(() => document.fullscreenElement);
  await isOnFullscreen();

  for (const answer of ['Decline', 'Accept']) {
    caller.emit('callControl:CALLINVITE', to('technician'));
    await press(technician, answer);
    await callDialog(technician, ERIK).waitFor({ state: 'hidden' });
    if (answer === 'Accept') break;
    await isOnFullscreen();
    await sees(technician, 'Release the pressure');
  }
  await isInConference(technician);
  await hangUpButton(technician).click();
  await technician.page.waitForURL('**/instructions');
  await expect.poll(() => screenOf(technician)?.url()).toContain('/instructions/run/');
});

test('a call from the contacts shows at once, and is the only one, however late the machines come', async () => {
  const expert = await come('expert');
  const { page } = expert;
  await expert.visit('/contacts');
  let answer = () => {};
  await page.route('**/api/machines/', async (route) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    await route.fulfill({ json: [{ _id: 'm', name: 'Robot 3' }] }).catch(() => {});
  });

  await callButton(expert, AIKO).click();
  await callDialog(expert, AIKO).getByRole('button', { name: 'Hang up' }).click();
  await callButton(expert, AMARA).click();
  await callDialog(expert, AMARA).waitFor();
  answer();
  await expect.poll(() => page.getByRole('dialog').allInnerTexts()).toEqual([expect.stringContaining(AMARA)]);
});

import { expect, onTestFinished, test } from 'vitest';

import { inEveryFrame } from '../hosts/standIn.ts';
import { openConnectionTest, testAll, testButton } from '../roads/connectionTestRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';

/** An expert who has opened the test, with a platform that nobody else needs. */
async function start(equipment?: Parameters<typeof person>[1]) {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const expert = await person(platform.address, equipment);
  onTestFinished(expert.leave);
  await openConnectionTest(expert);
  return { platform, expert };
}

const linesOf = async ({ widgets }: Person) =>
  (await widgets.getByRole('log').getByRole('paragraph').allInnerTexts()).map((line) =>
    line.replace(/\[.*?\] - /, '').replace(/\s+/g, ' '),
  );

/** What turned red. */
const failures = async (expert: Person) =>
  (await linesOf(expert)).filter((line) => line.startsWith('error ')).map((line) => line.slice(6));

const callsBy = (way: string) =>
  ['VP8', 'VP9', 'H264'].map(
    (codec) => `Test room connection ${way} not successful with the codec:CODEC: ${codec}`,
  );

/** Calls come about, but no sound gets through, as where UDP is blocked. */
const withoutWay = inEveryFrame(() => {
  const { setRemoteDescription } = RTCPeerConnection.prototype;
  RTCPeerConnection.prototype.setRemoteDescription = function ({
    type,
    sdp = '',
  }: RTCSessionDescriptionInit) {
    const foreign = sdp.replace(/(?<=a=ice-pwd:).*/g, 'x'.repeat(24));
    return Reflect.apply(setRemoteDescription, this, [{ type, sdp: foreign }]);
  };
});

test('all nine calls succeed, and the administrators get the report as a mail once the server has it', async () => {
  const { platform, expert } = await start();
  const { page, widgets } = expert;
  await testAll(expert);
  // No 4K camera, no https.
  expect(await failures(expert)).toEqual([
    '4096x2160 resolution not successful - camera:fake_device_0',
    'HTTPS not recognized',
  ]);
  await inspect(page.frame('rc-frame')!, 'the connection test');

  await page.route('**/api/users/webrtctest', (route) => route.abort(), { times: 1 });
  await testButton(expert, 'Send test results').click();
  await widgets.getByText('An error has occurred').waitFor();
  expect(await platform.mailTo('admin@example.com')).toBe('');

  await testButton(expert, 'Send test results').click();
  await widgets.getByText('Email sent').waitFor();
  const mail = await platform.mailTo('admin@example.com');
  for (const way of ['Through the TURN server', 'With the STUN server', 'Direct']) {
    expect(mail).toContain(`${way}: VP8 yes, VP9 yes, H264 yes`);
  }
});

test('without its TURN, its STUN, its media server or a way for sound exactly the lines that need it turn red', async () => {
  const [turn, stun, direct] = ['via TURN server', 'Direct with STUN', 'Direct without STUN'].map(callsBy);
  // A silent server costs each of its calls 20 s: all wait side by side.
  await Promise.all(
    [
      [{ turn: 'stop' }, ['TURN server not reachable', ...turn!]] as const,
      [{ stun: 'stop' }, ['STUN server not reachable', ...stun!]] as const,
      [{ media: 'stop' }, [...turn!, ...stun!, ...direct!]] as const,
      [{ media: 'start' }, [...turn!, ...stun!, ...direct!], withoutWay] as const,
    ].map(async ([order, expected, ...standIns]) => {
      const { platform, expert } = await start({ standIns });
      await platform.order(order);
      const card = expert.widgets.getByRole('article', { name: 'Check WebRTC' });
      await card.getByRole('button').click();
      await card.getByRole('img').waitFor({ timeout: 200_000 });
      expect((await failures(expert)).toSorted()).toEqual([...expected].toSorted());
    }),
  );
});

test('on an iPhone a new test ends the one before, and closing the dialog switches camera and microphone off', async () => {
  const { expert } = await start({ host: 'ios', width: 360, height: 740 });
  const { page, widgets } = expert;
  const openTracks = () =>
    page.evaluate(() =>
      window.standIns.iosMedia.captured.flatMap(({ readyState, kind }) =>
        readyState === 'live' ? kind : [],
      ),
    );
  await testAll(expert);
  expect(await openTracks()).toEqual([]);
  await inspect(page.frame('rc-frame')!, 'the connection test on a phone');
  expect(
    (await linesOf(expert)).filter((line) => line.startsWith('check_circle Test room connection')),
  ).toHaveLength(9);

  await testButton(expert, 'Start tests').click();
  await widgets.getByText('Microphone detected:').first().waitFor();
  const card = widgets.getByRole('article', { name: 'Check update server' });
  await card.getByRole('button').click();
  await card.getByRole('img', { name: 'Passed' }).waitFor();
  expect(await linesOf(expert)).toEqual(['Check update server', 'check_circle Update content available']);

  await widgets.getByRole('article', { name: 'Check microphone' }).getByRole('button').click();
  await widgets.getByText('Microphone detected:').first().waitFor();
  // The dialog records.
  await expect.poll(openTracks).toEqual(['audio']);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await expect.poll(openTracks).toEqual([]);
});

test('a run ends by itself without the permission and with the network cut, and says what failed', async () => {
  const { expert } = await start();
  const { page } = expert;
  await page.frame('rc-frame')!.evaluate(() => {
    const refuse = () => Promise.reject(new DOMException('', 'NotAllowedError'));
    Object.assign(navigator.mediaDevices, { getUserMedia: refuse });
  });
  await testButton(expert, 'Start tests').click();
  await page.context().setOffline(true);
  await testButton(expert, 'Send test results').waitFor({ timeout: 100_000 });
  const failed = await failures(expert);
  const count = (what: string) => failed.filter((line) => line.startsWith(what)).length;
  expect([count('4096x2160'), count('Microphone not recognized:'), count('Test room')]).toEqual([1, 3, 9]);
  expect(failed).toEqual(
    expect.arrayContaining(['WSS not responsive', 'TURN server not reachable', 'STUN server not reachable']),
  );
});

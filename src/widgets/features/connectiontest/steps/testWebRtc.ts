import { TEST_CODECS, type IceMode, type TestCodec } from '../../../../protocol/connectionTest.ts';
import { pause } from '../../../../shared/pause.ts';
import { removeConference, setUpConference } from '../kazoo/testConference.ts';
import { callTestRoom, FAILED, turnServer } from '../probes/callTestRoom.ts';
import { findsOwnAddress, findsRelay, listCandidates } from '../probes/candidates.ts';
import { abortable, verdictOf } from '../probes/verdict.ts';
import type { Run, TestSettings } from '../run.ts';

/** In percent: two servers, a pause, and nine calls. */
const PART = 100 / 12;
const BEFORE_CALLS = 500;
/** In ms, with the search for ways to the server. */
const CALL_PATIENCE = 20_000;

/** How the texts and the actions name each way, in the order of the calls. */
const WAYS = [
  { mode: 'Turn', text: 'turn', action: 'TURN' },
  { mode: 'Stun', text: 'stun', action: 'STUN' },
  { mode: 'Default', text: 'direct', action: 'DEFAULT' },
] as const satisfies { mode: IceMode; text: string; action: string }[];

/** These lines head the calls of a codec, though their keys name the ways. */
const CODEC_HEADINGS = { Vp8: 'turn', Vp9: 'stun', H264: 'direct' } as const satisfies Record<
  TestCodec,
  string
>;

const upperCase = <Text extends string>(text: Text) => text.toUpperCase() as Uppercase<Text>;

async function testIceServers({ signal, send, tell }: Run, settings: TestSettings): Promise<void> {
  const turn = turnServer(settings);
  const stun = { urls: settings.STUN_SERVER! };
  const probes = [
    ['turn', 'TURN_ON', (end: AbortSignal) => findsRelay(turn, end)],
    ['stun', 'STUN_ON', (end: AbortSignal) => findsOwnAddress(stun, end)],
  ] as const;
  for (const [server, found, probe] of probes) {
    tell('running', `feature.connectiontest.case.rtc.status.${server}.run`);
    if (await verdictOf(probe, false, signal)) {
      tell('success', `feature.connectiontest.case.rtc.status.${server}.success`);
      send(found)();
      send('RTC_STATUS')(1);
    } else {
      tell('failure', `feature.connectiontest.case.rtc.status.${server}.failure`);
    }
    send('RTC_PROGRESS')(PART);
  }

  tell('running', 'feature.connectiontest.case.rtc.status.ice.run');
  const found: string[] = [];
  await verdictOf((end) => listCandidates([stun, turn], found, end), false, signal);
  const candidates = found.map((line) => line.split(' '));
  for (const [foundation, , transport, , address, , , type] of candidates) {
    const way = [foundation, transport, address, type].join(' : ');
    tell('information', 'feature.connectiontest.case.rtc.status.ice.success', way);
  }
  send('RTC_STATUS')(1);
  send('ICE_CANDIDATES')(candidates.map((fields) => `Candidate: ${fields.join()}`));
}

async function testCalls(
  { host, signal, send, tell }: Run,
  prepare: () => Promise<TestSettings> | TestSettings,
): Promise<void> {
  let constants: TestSettings | undefined;
  for (const codec of TEST_CODECS) {
    const name = upperCase(codec);
    tell('running', `feature.connectiontest.case.rtc.status.testroom.${CODEC_HEADINGS[codec]}.run`);
    constants ??= await prepare();
    for (const { mode, text, action } of WAYS) {
      const call = { mode, codec, constants, isIOSApp: host.isIOSApp };
      const { isConnected, candidates } = await verdictOf(
        (end) => callTestRoom(call, end),
        FAILED,
        signal,
        CALL_PATIENCE,
      );
      if (isConnected) {
        send(`${name}_ICE_${action}`)(candidates);
        tell('success', `feature.connectiontest.case.rtc.status.testroom.${text}.success`, `CODEC: ${name}`);
        for (const { candidate } of candidates) {
          const way = `CODEC: ${name}\r${candidate}\r`;
          tell('information', 'feature.connectiontest.case.rtc.status.testroom.ice', way);
        }
        send('RTC_STATUS')(1);
        send(`${action}_${name}`)();
      } else {
        tell('failure', `feature.connectiontest.case.rtc.status.testroom.${text}.failure`, `CODEC: ${name}`);
      }
      send('RTC_PROGRESS')(PART);
    }
  }
}

export async function testWebRtc(run: Run): Promise<void> {
  const { isFull, signal, send, tell } = run;
  if (isFull) {
    send('RUN_RTC')();
    tell('heading', 'feature.connectiontest.case.rtc.status.run');
  }
  const settings = await run.settings;
  await testIceServers(run, settings);
  await abortable(pause(BEFORE_CALLS), signal);
  send('RTC_PROGRESS')(PART);
  const kcm = await run.telephony;
  if (!kcm) return testCalls(run, () => settings);

  async function setUp() {
    tell('running', 'feature.connectiontest.case.rtc.kazoo.true');
    return verdictOf(() => setUpConference(kcm!, settings), settings, signal, CALL_PATIENCE);
  }
  try {
    await testCalls(run, setUp);
  } finally {
    void removeConference(kcm, settings);
  }
}

import type { ConnectionTestConstants } from '../../../../protocol/connectionTest.ts';
import { createKCM, type KCM } from './KCM.ts';

const SERVICE_NUMBER = '123456789';
const SOCKET = 'testsocket';

const CLIENT = 'connectiontest-client';

/** Lasts as long as the browser's storage, so that a test clears up after one that was cut off. */
export function clientName(storage: Pick<Storage, 'getItem' | 'setItem'>): string {
  const known = storage.getItem(CLIENT);
  if (known) return known;
  const name = String(crypto.getRandomValues(new Uint32Array(1))[0]).padStart(10, '0');
  try {
    storage.setItem(CLIENT, name);
  } catch (error) {
    console.warn(error);
  }
  return name;
}

/** Each client dials a number of its own: two people's calls would meet in one, and the platform gives none twice. */
const dialled = ({ client }: KCM, { FS_TESTROOM = '' }: ConnectionTestConstants) =>
  `${FS_TESTROOM}${client.slice(-4)}`;

const roomOf = (kcm: KCM, settings: ConnectionTestConstants) => `6${dialled(kcm, settings)}`;

/** The switch alone doesn't say where the platform is. */
const hasTelephonyPlatform = (settings: ConnectionTestConstants): boolean =>
  String(settings.KAZOO_ENABLED) === 'true' &&
  Boolean(
    settings.KAZOO_HOST &&
    settings.KAZOO_CREDENTIALS &&
    settings.KAZOO_ACCOUNTNAME &&
    settings.KAZOO_ENCRYPTION,
  );

/** The telephony platform that the test calls go to in place of the media server, where an installation has one. */
export const telephonyPlatform = (
  settings: ConnectionTestConstants,
  signal: AbortSignal,
  storage: Parameters<typeof clientName>[0],
): KCM | undefined =>
  hasTelephonyPlatform(settings) ? createKCM(settings, signal, clientName(storage)) : undefined;

const latest = new WeakMap<KCM, Promise<unknown>>();

/** A client's tests use the same room: one that begins waits until the one before has cleared it. */
function inTurn<Answer>(kcm: KCM, work: () => Promise<Answer>): Promise<Answer> {
  const turn = (latest.get(kcm) ?? kcm.ready).catch(() => {}).then(work);
  latest.set(kcm, turn);
  return turn;
}

async function setUp(kcm: KCM, settings: ConnectionTestConstants): Promise<ConnectionTestConstants> {
  const room = roomOf(kcm, settings);
  await kcm.createConferences(room);
  const { audio } = await kcm.createDevices(SERVICE_NUMBER, SOCKET, room);
  const { KAZOO_SBC, KAZOO_PORT } = settings;
  return {
    ...settings,
    FS_TESTROOM: dialled(kcm, settings),
    FS_HOSTNAME: KAZOO_SBC,
    FS_WEBSOCKET: `wss://${KAZOO_SBC}:${KAZOO_PORT}`,
    FS_URI: `sip:${audio.user}@${KAZOO_SBC}`,
    FS_PASSWORD: audio.pw,
  };
}

async function remove(kcm: KCM, settings: ConnectionTestConstants): Promise<void> {
  kcm.removeExistingDevices(SERVICE_NUMBER, SOCKET);
  await kcm.deleteDevicesFromList().catch(console.info);
  await kcm
    .deleteConferences(roomOf(kcm, settings))
    .then(kcm.deleteDevicesFromList)
    .catch((error: unknown) => console.error('KCM:', error));
}

/** Makes a conference and an account for the calls. Resolves with the settings that lead there. */
export const setUpConference = (kcm: KCM, settings: ConnectionTestConstants) =>
  inTurn(kcm, () => setUp(kcm, settings));

export const removeConference = (kcm: KCM, settings: ConnectionTestConstants) =>
  inTurn(kcm, () => remove(kcm, settings));

import type { KazooSettings } from '../../../../protocol/connectionTest.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { pause } from '../../../../shared/pause.ts';
import { parseAnswer } from '../../../../shared/requests/answers.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { audioCallflow, softphoneDevice, videoCallflow } from './bodies.ts';

interface SipAccount {
  user: string;
  pw: string;
}

type Resource = 'callflows' | 'conferences' | 'devices';
type DeviceKind = 'Audio' | 'Video';
type ParticipantAction = 'mute' | 'unmute' | 'deaf' | 'undeaf' | 'kick' | 'play';
type Fields = Record<string, unknown>;

interface ActiveDevice {
  id: string;
  /** The connection that it was made for. */
  socketID: string;
  /** Its SIP user. */
  name: string;
  room: string;
}

interface DeletableDevice {
  id: string;
  deviceName: string;
  username: string;
  serviceNumber: string;
  room: string;
}

const RETRY_DELAY = 5000;
const TIMEOUT = 15_000;
const DEVICE_KINDS: DeviceKind[] = ['Audio', 'Video'];

class RefusedRequest extends Error {
  readonly status: number;
  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

const isTokenRefused = (error: unknown) =>
  error instanceof RefusedRequest && /^invalid[_ ]credentials$/.test(error.message);

const listOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.map(fieldsOf) : []);
const newName = () => uuid().replaceAll('-', '');
const videoRoom = (room: string) => `9${room.slice(1)}`;
const isId = (text: string) => text.length === 32;

function demand(reason: string, ...values: unknown[]): void {
  if (!values.every(Boolean)) throw new Error(reason);
}

export type KCM = ReturnType<typeof createKCM>;

/**
 * Makes conferences and SIP accounts on a telephony platform, and takes them away again. It gives up with `signal`. All
 * names carry that of the `client`: what it finds under them is its own, and it touches nothing else.
 */
export function createKCM(settings: KazooSettings, signal: AbortSignal, client: string) {
  const { KAZOO_HOST: host = '', PORT } = settings;
  const prefix = `${PORT ? `${PORT}_` : ''}${client}_`;
  const conferenceName = (room: string) => `${prefix}Conference_${room}`;
  const callflowName = (room: string) => `${prefix}Callflow_${room}`;
  const deviceName = (kind: DeviceKind, serviceNumber = '') => `${prefix}${kind}Device_${serviceNumber}`;
  const kindOf = (name: unknown) => DEVICE_KINDS.find((kind) => String(name).startsWith(deviceName(kind)));

  let authToken = '';
  let accountID = '';
  const activeCallflows = new Map<string, string>();
  const activeDevices = { Audio: new Map<string, ActiveDevice>(), Video: new Map<string, ActiveDevice>() };
  let deletableDevices: DeletableDevice[] = [];

  async function send(method: string, path: string, data?: object, token = authToken): Promise<Fields> {
    const answer = await fetch(`${host}/v2/${path}`, {
      method,
      signal: AbortSignal.any([signal, AbortSignal.timeout(TIMEOUT)]),
      headers: { 'Content-Type': 'application/json', ...(token && { 'X-Auth-Token': token }) },
      body: data && JSON.stringify({ data }),
    });
    const body = fieldsOf(parseAnswer(await answer.text()));
    if (!answer.ok) throw new RefusedRequest(answer.status, String(body.message ?? ''));
    return body;
  }

  /** Sends a request below the account. A token that the platform no longer takes is renewed once. */
  async function request(method: string, path: string, data?: object): Promise<Fields> {
    const attempt = () => send(method, `accounts/${accountID}/${path}`, data);
    try {
      return await attempt();
    } catch (error) {
      if (!isTokenRefused(error)) {
        console.info('KCM:', method, path, error instanceof RefusedRequest ? error.status : 'no answer');
        throw error;
      }
      console.info('KCM: INVALID CREDENTIALS FOUND, trying again: ', method, path);
      await getAuthToken();
      return attempt();
    }
  }

  async function getAuthToken(): Promise<void> {
    console.info('KCM: GET AUTH TOKEN');
    const { KAZOO_CREDENTIALS, KAZOO_ACCOUNTNAME, KAZOO_ENCRYPTION } = settings;
    demand(
      'KCM: ERROR in getAuthToken: Host / Cred / AccName / Method not found',
      host,
      KAZOO_CREDENTIALS,
      KAZOO_ACCOUNTNAME,
      KAZOO_ENCRYPTION,
    );
    const credentials = {
      credentials: String(KAZOO_CREDENTIALS),
      account_name: String(KAZOO_ACCOUNTNAME),
      method: String(KAZOO_ENCRYPTION),
    };
    const answer = await send('PUT', 'user_auth', credentials, '');
    const account = fieldsOf(answer.data).account_id;
    demand('KCM: ERROR in getAuthToken Response data not found', answer.auth_token, account);
    authToken = String(answer.auth_token);
    accountID = String(account);
  }

  async function getResource(kind: Resource): Promise<Fields[]> {
    demand('KCM: ERROR in getResource: Host / Acc not found', accountID);
    const { data } = await request('GET', kind);
    demand('KCM: Response data not found', data);
    return listOf(data);
  }

  async function deleteResource(kind: Resource, id: unknown): Promise<Fields> {
    demand('KCM: ERROR in deleteResource: Host / Acc / id not found', accountID, id);
    return fieldsOf((await request('DELETE', `${kind}/${id}`)).data);
  }

  const participantsPath = (room: string) =>
    `conferences/${encodeURIComponent(conferenceName(room))}/participants`;

  /** Without a participant the action is done to all. */
  async function performActionOnParticipant(room: string, action: ParticipantAction, participant?: unknown) {
    demand('KCM: ERROR in performActionOnParticipant: Host / Acc / Room not found', accountID, room);
    await request('PUT', participantsPath(room) + (participant ? `/${participant}` : ''), { action });
  }

  /** The platform may refuse this for an empty room, which has to go all the same. */
  async function kickEverybody(room: string): Promise<void> {
    await performActionOnParticipant(room, 'kick').then(
      () => console.info(`KCM: Kicked all Participants from Room: ${room}`),
      () => {},
    );
  }

  async function kickDeviceFromCall({ room, username }: DeletableDevice): Promise<void> {
    const participants = listOf((await request('GET', participantsPath(room))).data);
    const found = participants.find(({ caller_id_name }) => caller_id_name === username);
    if (found) await performActionOnParticipant(room, 'kick', found.participant_id);
  }

  async function deleteCallflow(roomOrId: string): Promise<void> {
    const id = isId(roomOrId) ? roomOrId : activeCallflows.get(roomOrId);
    demand('KCM: ERROR in deleteCallflow: Host / Acc / Room / ID not found', accountID, id);
    const { numbers } = await deleteResource('callflows', id);
    const number = String(Array.isArray(numbers) ? numbers[0] : '');
    activeCallflows.delete(number);
    console.info(`KCM: Deleted Callflow: ${number}`);
  }

  async function removeOldCallflows(): Promise<void> {
    const callflows = await getResource('callflows');
    await Promise.all(
      callflows.map(async ({ id, name, numbers }) => {
        const [number] = Array.isArray(numbers) ? numbers : [];
        if (!id || !number || !String(name).startsWith(callflowName(''))) return;
        await kickEverybody(String(number));
        await deleteCallflow(String(id));
      }),
    );
    console.info('KCM: Removed all old Callflows.');
  }

  async function removeOldDevices(): Promise<void> {
    const devices = await getResource('devices');
    await Promise.all(
      devices.map(async ({ id, name }) => {
        if (!id || !kindOf(name)) return;
        const { name: deleted, flags } = await deleteResource('devices', id);
        const kind = kindOf(deleted);
        const serviceNumber = String(Array.isArray(flags) ? flags[0] : '');
        if (!kind) return;
        activeDevices[kind].delete(serviceNumber);
        console.info(`KCM: Deleted ${kind}Device: ${serviceNumber}`);
      }),
    );
    console.info('KCM: Removed all old Devices.');
  }

  /** Resolves once there is a token, and what an earlier run left behind is gone. */
  async function initialise(): Promise<void> {
    while (!signal.aborted) {
      try {
        await getAuthToken();
        break;
      } catch {
        console.info('KCM: ERROR: Cant set AuthToken / AccountID, retrying...');
        await pause(RETRY_DELAY);
      }
    }
    await removeOldCallflows().catch(console.info);
    await removeOldDevices().catch(console.info);
  }

  async function createCallflow(kind: DeviceKind, room: string): Promise<Fields> {
    demand(`KCM: ERROR in create${kind}Callflow: Host / Acc / Room not found`, accountID, room);
    const body = { name: callflowName(room), conference: conferenceName(room), number: room };
    const answer = await request(
      'PUT',
      'callflows',
      kind === 'Audio' ? audioCallflow(body) : videoCallflow(body),
    );
    activeCallflows.set(room, String(fieldsOf(answer.data).id));
    console.info(`KCM: Created ${kind}Callflow: ${room}`);
    return answer;
  }

  function queueDevice(kind: DeviceKind, serviceNumber: string, socketID?: string): void {
    const device = activeDevices[kind].get(serviceNumber);
    if (!device) return;
    if (socketID && socketID !== device.socketID) {
      console.info(`KCM: SocketID is old, ${kind}Device is already in deleting state`);
      return;
    }
    const { id, name: username, room } = device;
    deletableDevices.push({ id, deviceName: deviceName(kind, serviceNumber), username, serviceNumber, room });
    activeDevices[kind].delete(serviceNumber);
  }

  async function createDevice(
    kind: DeviceKind,
    serviceNumber: string,
    socketID: string,
    room: string,
    owner?: string,
  ): Promise<SipAccount> {
    demand(
      `KCM: ERROR in create${kind}Device: Host / Acc / serviceNumber / room not found`,
      accountID,
      serviceNumber,
      room,
    );
    queueDevice(kind, serviceNumber);
    const [user, pw] = [newName(), newName()];
    const device = { name: deviceName(kind, serviceNumber), user, pw, serviceNumber, room, owner };
    const { data } = await request('PUT', 'devices', softphoneDevice(device));
    activeDevices[kind].set(serviceNumber, { id: String(fieldsOf(data).id), socketID, name: user, room });
    console.info(`KCM: Created ${kind}Device: ${serviceNumber}`);
    return { user, pw };
  }

  return {
    client,
    ready: initialise(),

    /** One for sound under the room's number, one for pictures under the number that belongs to it. */
    async createConferences(room: string): Promise<Fields> {
      demand('KCM: No Room provided', room);
      await createCallflow('Audio', room);
      return createCallflow('Video', videoRoom(room));
    },

    async deleteConferences(room: string): Promise<void> {
      demand('KCM: No Room provided', room);
      for (const number of [room, videoRoom(room)]) {
        await kickEverybody(number);
        await deleteCallflow(number);
      }
    },

    async createDevices(serviceNumber: string, socketID: string, room: string, owner?: string) {
      const audio = await createDevice('Audio', serviceNumber, socketID, room, owner);
      const video = await createDevice('Video', serviceNumber, socketID, videoRoom(room), owner);
      return { audio, video };
    },

    /** Queues the number's devices for deletion, unless another connection has made newer ones. */
    removeExistingDevices(serviceNumber: string, socketID?: string): void {
      for (const kind of DEVICE_KINDS) queueDevice(kind, serviceNumber, socketID);
    },

    async deleteDevicesFromList(): Promise<void> {
      const devices = deletableDevices;
      deletableDevices = [];
      await Promise.all(
        devices.map(async (device) => {
          await kickDeviceFromCall(device).catch(() => {});
          await deleteResource('devices', device.id).catch((error: unknown) => {
            deletableDevices.push(device);
            throw error;
          });
        }),
      );
    },

    async logAuthToken(): Promise<void> {
      console.info('KCM: AUTHTOKEN: ', Boolean(authToken));
      if (authToken) return;
      void getAuthToken().catch(console.info);
      throw new Error('KCM: no token');
    },
  };
}

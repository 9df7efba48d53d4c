import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import sharp from 'sharp';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import {
  CONVERTING_STATES,
  type CadModelFile,
  type CadSceneUpload,
} from '../../../src/protocol/cadModels.ts';
import {
  connectClient,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';
import { DEMO_GEARBOX, DEMO_PUMP } from './demo/demo.ts';
import { gltfOf, partsInArchive, STEP_FILES } from './testing.ts';

vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 });

const { FINISHED, ERROR } = CONVERTING_STATES;

let platform: TestPlatform;
const tokens = { expert: '', technician: '', lead: '', nobody: '' };
type Name = keyof typeof tokens;
let picture = '';
let cube: Buffer<ArrayBuffer>;

const as = (name: Name) => restOf(platform, tokens[name]);
const status = async (name: Name, method: string, path: string, body?: unknown) =>
  (await request(platform, `/api/${path}`, { token: tokens[name], method, body })).status;
const byCookie = (cookie: string, path: string) =>
  fetch(`${platform.address}/api/${path}`, { headers: { Cookie: cookie } });
const open = (name: Name, path: string) => byCookie(`token=${tokens[name]}`, path);
const stored = async () => (await readdir(join(platform.folder, 'files'))).toSorted();
const statusOf = async (id: string) =>
  (await as('expert')('GET /api/cadModels/convertingstatus/:id', { id })).status;
const ended = (id: string, state: number) =>
  vi.waitFor(async () => expect(await statusOf(id)).toMatchObject({ state }), {
    timeout: 60_000,
    interval: 100,
  });

function send(file: File, path = 'cadModels') {
  const body = new FormData();
  body.append('file', file);
  const headers = { Authorization: `Bearer ${tokens.expert}` };
  return fetch(`${platform.address}/api/${path}`, { method: 'POST', headers, body });
}

const upload = async (file: File, path?: string): Promise<CadModelFile> => (await send(file, path)).json();

const sceneOf = (modelId: string, more: Partial<CadSceneUpload> = {}): CadSceneUpload => ({
  callID: '',
  user: 'admin',
  modelId,
  quality: '0',
  data: picture,
  startParams: { name: ['getSceneState'], aMsgs: [{ removedMeshes: [1] }] },
  deleteObjects: [],
  name: 'View',
  ...more,
});

async function saveScene(name: Name, body: CadSceneUpload) {
  expect(await status(name, 'POST', 'cadModels/saveScene', body)).toBe(200);
  const list = await as(name)('GET /api/cadModels/models');
  const named = (filename: string) => list.findLast((entry) => entry.filename === filename)!;
  return { scene: named(`${body.name}.png`), thumbnail: named(`thumb_${body.name}.png`) };
}

const share = (id: string, ...sharedWith: string[]) =>
  status('expert', 'PUT', `files/${id}`, { metadata: { sharedWith } });

beforeAll(async () => {
  platform = await startPlatform();
  for (const name of ['expert', 'technician', 'lead'] as const) tokens[name] = await signIn(platform, name);
  const png = await sharp({ create: { width: 9, height: 9, channels: 4, background: 'red' } })
    .png()
    .toBuffer();
  picture = `data:image/png;base64,${png.toString('base64')}`;
  cube = await gltfOf(({ add }) => add('Cube'));
  // Linked in a product it would be open to everybody.
  await as('expert')('POST /api/product/references', {
    body: { id: DEMO_GEARBOX, type: 'model', references: [] },
  });
  await as('expert')('GET /api/cadModels/models');
  await ended(DEMO_PUMP, FINISHED);
});
afterAll(() => platform.close());

test("the demo's models are ready for the expert and the technician", async () => {
  const list = await as('technician')('GET /api/cadModels/models');
  expect(list.slice(0, 2)).toMatchObject([
    {
      metadata: {
        owner: 'expert',
        thumbnail: null,
        status: { totalMeshes: 300, time: expect.stringMatching(/^ - \d+ s$/) },
      },
    },
    { metadata: { status: { filename: 'Pump_glb_hq' }, converted: { lq: null, mix: null } } },
  ]);
  expect(await as('lead')('GET /api/cadModels/models')).toEqual([]);
  expect((await as('technician')('GET /api/cadModels/productModels/'))[0]?.metadata.ownerEmail).toBe(
    'expert@example.com',
  );
  expect(await as('nobody')('GET /api/cadModels/additionalInfo')).toEqual({ configCadViewerNoTree: false });
});

test('an upload is converted while those who see it watch, and leaves nothing when it is deleted', async () => {
  const before = await stored();
  const [owner, stranger] = await Promise.all(
    [tokens.expert, tokens.lead].map((token) => connectClient(platform, { token })),
  );
  const content = await readFile(`${STEP_FILES}/rounded-cube/rounded-cube.step`);
  const { _id: id, metadata } = await upload(new File([content], 'Würfel.step', { type: 'model/step' }));
  expect(metadata).toMatchObject({ thumbnail: null, converted: { hq: null } });
  const states: unknown[] = [];
  while (states.at(-1) !== FINISHED)
    states.push((await owner!.next('cadModels:cadModelStateUpdated')).metadata.status?.state);
  expect(states).toEqual([9, 8, 7, 3, 2, 1, 6, 0]);

  const thumb = { modelId: id, user: '', data: picture };
  expect(await status('lead', 'POST', 'cadModels/setThumb', thumb)).toBe(404);
  expect(await status('expert', 'POST', 'cadModels/setThumb', { ...thumb, data: picture.slice(0, 60) })).toBe(
    415,
  );
  await Promise.all([1, 2].map(() => as('expert')('POST /api/cadModels/setThumb', { body: thumb })));
  const { thumbnail } = await as('expert')('GET /api/cadModels/convertingstatus/:id', { id });
  await owner!.until(() =>
    owner!.heard.find(({ payload }) => JSON.stringify(payload) === JSON.stringify({ model: id, thumbnail })),
  );
  expect((await open('expert', `cadModels/get/${thumbnail}`)).headers.get('Content-Type')).toBe('image/png');
  expect((await open('lead', `cadModels/get/${thumbnail}`)).status).toBe(404);
  await saveScene('expert', sceneOf(id));

  await as('expert')('GET /api/cadModels/convert/:id', { id });
  expect((await open('expert', `cadModels/getCadModel/${id}/lq`)).status).toBe(200);
  await ended(id, FINISHED);

  await as('expert')('DELETE /api/cadModels/:id', { id });
  expect(await stored()).toEqual(before);
  expect(stranger!.heard.filter(({ event }) => event.startsWith('cadModels'))).toEqual([]);
});

test('a file of another kind is refused, and a broken model says why it failed', async () => {
  const before = await stored();
  const refusal = await send(new File(['solid'], 'cube.stl'));
  expect([refusal.status, await refusal.text(), await stored()]).toEqual([415, 'INVALID_FILE_TYPE', before]);
  const { _id, filename } = await upload(new File(['Shopping list'], 'list.GLB'));
  await ended(_id, ERROR);
  expect([filename, (await statusOf(_id))?.time]).toEqual(['list.glb', ' - not a readable 3D model']);
  expect((await as('expert')('GET /api/cadModels/productModels/')).map((model) => model._id)).not.toContain(
    _id,
  );
});

test("a model among somebody's files joins the library, and a restart takes its conversion up", async () => {
  const { _id } = await upload(new File([cube], 'cube.glb'), 'files');
  await platform.restart();
  await ended(_id, FINISHED);
  expect(await statusOf(_id)).toMatchObject({ filename: 'cube_glb_hq', totalMeshes: 1 });
});

test('a model is for its owner and those it is shared with, and only the owner changes it', async () => {
  const { converted } = await as('expert')('GET /api/cadModels/convertingstatus/:id', { id: DEMO_PUMP });
  const ways = [
    `cadModels/getCadModel/${DEMO_PUMP}/hq`,
    `files/get/${DEMO_PUMP}`,
    `files/get/${String(converted?.hq)}`,
  ];
  const tried = (name: Name) => Promise.all(ways.map(async (way) => (await open(name, way)).status));
  expect(await tried('technician')).toEqual([200, 200, 403]);
  expect(await tried('lead')).toEqual([404, 403, 403]);
  expect(await tried('nobody')).toEqual([401, 401, 401]);
  expect(await status('technician', 'GET', `cadModels/convert/${DEMO_PUMP}`)).toBe(403);
  expect(await status('technician', 'DELETE', `cadModels/${DEMO_PUMP}`)).toBe(403);
  expect(await status('lead', 'POST', 'cadModels/saveScene', sceneOf(DEMO_PUMP))).toBe(404);
  expect(await status('expert', 'GET', `cadModels/getCadModel/${DEMO_PUMP}/constructor`)).toBe(404);

  const colleague = await connectClient(platform, { token: tokens.technician });
  await share(DEMO_PUMP);
  expect(await colleague.next('cadModels:updatedModel')).toBeUndefined();
  expect(await tried('technician')).toEqual([404, 403, 403]);
  await share(DEMO_PUMP, 'technician');
  const { metadata } = await colleague.next('notification:new');
  expect(metadata).toMatchObject({ file: { _id: DEMO_PUMP, contentType: 'application/octet-stream' } });
});

test('in a call a model goes to the one member who was given it, while the call runs', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const other = await connectClient(platform, { token: tokens.lead });
  await other.join(callID, inviteID);
  const way = (member: string, id = DEMO_GEARBOX) => `cadModels/sharedModelInCall/${callID}/${member}/${id}`;
  const asked = async ({ serviceToken, token }: TestClient, path: string) =>
    (await byCookie(`serviceToken=${serviceToken}; token=${token}`, `${path}/mix`)).status;

  expect(await asked(customer, way(customer.serviceId))).toBe(403);
  expect(await status('lead', 'POST', way(customer.serviceId))).toBe(403);
  expect(await status('technician', 'POST', way(customer.serviceId))).toBe(403);
  expect(await status('expert', 'POST', way('technician@example.com'))).toBe(403);
  expect(await status('expert', 'POST', way(customer.serviceId))).toBe(200);
  expect(await asked(customer, way(customer.serviceId))).toBe(200);
  expect(await asked(customer, way(customer.serviceId, DEMO_PUMP))).toBe(403);
  expect(await asked(other, way(customer.serviceId))).toBe(403);
  expect(await asked(other, way('lead@example.com'))).toBe(403);

  await status('expert', 'POST', way('lead@example.com'));
  expect(await asked(other, way('lead@example.com'))).toBe(200);
  const { scene, thumbnail } = await saveScene('lead', sceneOf(DEMO_GEARBOX, { callID }));
  expect(await as('expert')('GET /api/cadModels/callmodels/:callID', { callID })).toEqual([scene, thumbnail]);
  expect(await status('technician', 'GET', `cadModels/callmodels/${callID}`)).toBe(404);
  expect((await open('expert', `cadModels/get/${thumbnail._id}`)).status).toBe(200);
  expect((await open('lead', `cadModels/getCadModel/${scene._id}/hq`)).status).toBe(404);

  const point = { x: Math.PI, y: Math.E, z: Math.SQRT2 };
  const body = { points: Array.from({ length: 140_000 }, () => point) };
  expert.emit('callControl:broadcastCallMessage', { callID, module: 'cadViewer', method: 'MESSAGE', body });
  expect(JSON.stringify((await customer.next('callControl:callMessage')).body).length).toBeGreaterThan(
    9_000_000,
  );

  customer.act(callID, 'hang_up');
  await vi.waitFor(async () => expect(await asked(customer, way(customer.serviceId))).toBe(403), 20_000);
});

test('scenes that colleagues have saved of a model, or anybody in a call, outlive it', async () => {
  const { callID, customer } = await startSession(platform);
  const { _id: id } = await upload(new File([cube], 'Cube.glb'));
  await ended(id, FINISHED);
  const inCall = await saveScene('expert', sceneOf(id, { callID, name: 'Crack' }));
  const own = await saveScene('expert', sceneOf(id, { name: 'Own' }));
  await share(id, 'technician');
  const { scene, thumbnail } = await saveScene('technician', sceneOf(id, { name: 'Theirs' }));
  await as('expert')('DELETE /api/cadModels/:id', { id });
  expect(await as('expert')('GET /api/cadModels/callmodels/:callID', { callID })).toEqual([
    inCall.scene,
    inCall.thumbnail,
  ]);
  const pictures = [inCall.thumbnail, inCall.scene, own.scene].map(({ _id }) => `cadModels/get/${_id}`);
  const found = await Promise.all(pictures.map(async (path) => (await open('expert', path)).status));
  expect(found).toEqual([200, 200, 404]);
  // Their viewer was still open.
  const late = await saveScene('technician', sceneOf(id, { name: 'Marked meanwhile' }));
  expect(await as('technician')('GET /api/cadModels/models')).toEqual(
    expect.arrayContaining([scene, thumbnail, late.scene, late.thumbnail]),
  );
  customer.act(callID, 'hang_up');
});

test("a scene keeps the numbers of its model's parts, and is shared and deleted with its thumbnail", async () => {
  const fixedBox = { min: { x: -1, y: -2, z: -3 }, max: { x: 1, y: 2, z: 3 } };
  const first = await saveScene('expert', sceneOf(DEMO_GEARBOX, { deleteObjects: [0, 7] }));
  const body = sceneOf(first.scene._id, { name: 'Inside', deleteObjects: [7, 299], fixedBox, fixedScale: 2 });
  const { scene, thumbnail } = await saveScene('expert', body);
  expect(scene.metadata).toMatchObject({
    owner: 'expert',
    originalModel: DEMO_GEARBOX,
    cadScene: true,
    thumbnail: thumbnail._id,
    deleteObjects: [0, 7, 299],
    startParams: body.startParams,
    fixedBox,
  });
  expect(thumbnail.metadata).toMatchObject({ baseFile: scene._id, originalModel: DEMO_GEARBOX });
  expect((await as('expert')('GET /api/files/photos')).map(({ _id }) => _id)).not.toContain(scene._id);

  const way = `cadModels/getCadModel/${scene._id}/lq`;
  expect((await open('technician', way)).status).toBe(404);
  await share(scene._id, 'technician');
  const parts = partsInArchive(
    new Uint8Array(await (await open('technician', way)).arrayBuffer()),
    'Gearbox_stp_lq',
  );
  expect([parts.length, parts.flatMap(({ geometry }, number) => (geometry ? [] : number))]).toEqual([
    300,
    [0, 7, 299],
  ]);
  const pictures = () =>
    Promise.all(
      [`files/get/${scene._id}`, `cadModels/get/${thumbnail._id}`].map(
        async (path) => (await open('technician', path)).status,
      ),
    );
  expect(await pictures()).toEqual([200, 200]);

  await as('expert')('DELETE /api/files/:id', { id: scene._id });
  expect(await pictures()).toEqual([404, 404]);
  expect(await as('technician')('GET /api/cadModels/models')).not.toContainEqual(
    expect.objectContaining({ _id: thumbnail._id }),
  );
});

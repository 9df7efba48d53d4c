import { buffer } from 'node:stream/consumers';

import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import { CAD_QUALITIES, type CadQuality } from '../../../src/protocol/cadModels.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import type { ApiFamily } from '../../core/api.ts';
import { forbidden, invalidBody, notFound, SERVICE_COOKIE, signedIn, tokenOf } from '../../core/request.ts';
import { createFileStore } from '../files/fileStore.ts';
import { serveFile, signedInReader } from '../files/transfer.ts';
import { pictureIn } from '../snapshots/picture.ts';
import { createDemoModels } from './demo/demo.ts';
import { createModels } from './models.ts';
import { createRights } from './rights.ts';
import { withoutParts } from './sceneArchive.ts';
import { createScenes } from './scenes.ts';
import { openModels } from './table.ts';

const DOWNLOAD = { work: 20 };
const LARGEST_SCENE = 20 * 1024 * 1024;
const LONGEST_NAME = 200;
const POINT = { x: 'number', y: 'number', z: 'number' } as const;

const isQuality = (quality: string): quality is CadQuality => Object.hasOwn(CAD_QUALITIES, quality);

function pointOf(point?: Partial<Record<keyof typeof POINT, number | null>> | null) {
  const { x, y, z } = point ?? {};
  if (typeof x !== 'number' || typeof y !== 'number' || typeof z !== 'number') throw invalidBody();
  return { x, y, z };
}

/** What an open viewer asks. */
export const viewer: ApiFamily = (route, platform) => {
  const { records, service, signIns, serviceNumbers } = platform;
  const fileStore = service(createFileStore);
  const models = service(createModels);
  const scenes = service(createScenes);
  const rights = service(createRights);
  const table = openModels(records);

  async function serveVariant(c: Context, id: string, variant: string) {
    const scene = scenes.get(id);
    const model = scene?.originalModel ?? id;
    if (!table.get(model)?.variants.hq) await service(createDemoModels).made();
    const { variants = {} } = table.get(model) ?? {};
    const file = fileStore.get(new Map(Object.entries(variants)).get(variant) ?? '');
    if (!file) throw notFound();
    if (!scene?.deleteObjects.length) return serveFile(c, file, fileStore);
    const archive = withoutParts(await buffer(fileStore.open(file)), scene.deleteObjects);
    return c.body(archive, 200, { 'Content-Type': file.contentType });
  }

  /** The viewer asks by address alone: cookies tell who it is. */
  function isMember(c: Context, member: string) {
    const email = signIns.user(tokenOf(c) || (getCookie(c, 'token') ?? ''))?.email;
    return member === email || member === serviceNumbers.find(getCookie(c, SERVICE_COOKIE) ?? '')?.serviceId;
  }

  async function savePicture(data: string, filename: string, metadata: FileRecord['metadata']) {
    const { content, contentType } = pictureIn(data) ?? {};
    const file =
      content &&
      contentType === 'image/png' &&
      (await fileStore.save(content, { filename, contentType, metadata }));
    // A picture that gets no thumbnail is broken.
    if (file && file.metadata?.thumbnail) return file;
    if (file) await fileStore.remove(file._id);
    throw new HTTPException(415, { message: 'NoPicture' });
  }

  route('GET /api/cadModels/additionalInfo', () => ({ configCadViewerNoTree: false }));

  route('GET /api/cadModels/getCadModel/:id/:variant', DOWNLOAD, (c) => {
    const { id, variant } = c.req.param();
    if (!rights.mayOpen(id, signedInReader(c, platform))) throw notFound();
    return serveVariant(c, id, variant);
  });

  route('POST /api/cadModels/sharedModelInCall/:callID/:member/:id', (c) => {
    const { callID, member, id } = c.req.param();
    if (!rights.give(callID, member, id, signedIn(c, platform))) throw forbidden();
  });

  route('GET /api/cadModels/sharedModelInCall/:callID/:member/:id/:variant', DOWNLOAD, (c) => {
    const { callID, member, id, variant } = c.req.param();
    if (!isMember(c, member) || !rights.wasGiven(callID, member, id)) throw forbidden();
    return serveVariant(c, id, variant);
  });

  route(
    'POST /api/cadModels/saveScene',
    {
      who: signedIn,
      body: {
        callID: 'text',
        modelId: 'text',
        quality: 'text',
        data: 'text',
        name: 'text',
        startParams: { name: ['text'], aMsgs: [{}] },
        deleteObjects: ['number'],
        fixedScale: 'number',
        fixedBox: { min: POINT, max: POINT },
      },
      largestBody: LARGEST_SCENE,
    },
    async (_, { user, body }) => {
      const { modelId, quality, data, name, startParams, fixedBox } = body;
      if (!modelId || !data || !name || !quality || !isQuality(quality)) throw invalidBody();
      const callID = body.callID && rights.isInCall(body.callID, user.email) ? body.callID : undefined;
      const earlier = scenes.get(modelId);
      const originalModel = earlier?.originalModel ?? modelId;
      // When the model was deleted meanwhile, the person may still save the picture with their marks.
      const mayOpen = rights.mayOpen(modelId, user) || rights.wasGiven(callID ?? '', user.email, modelId);
      if (!mayOpen && table.get(originalModel)) throw notFound();
      // Parts can't be left out of a glTF file.
      const dropped = table.get(originalModel)?.variants.lq ? (body.deleteObjects ?? []) : [];
      const scene = {
        originalModel,
        quality,
        startParams: { name: startParams?.name ?? [], aMsgs: startParams?.aMsgs ?? [] },
        deleteObjects: [...new Set([...(earlier?.deleteObjects ?? []), ...dropped])],
        fixedScale: body.fixedScale ?? undefined,
        fixedBox: fixedBox ? { min: pointOf(fixedBox.min), max: pointOf(fixedBox.max) } : undefined,
      };
      const metadata = { owner: user._id, callID, cadScene: true };
      const picture = await savePicture(data, `${name.slice(0, LONGEST_NAME)}.png`, metadata);
      scenes.save({ ...scene, _id: picture._id });
      models.tellOfList(picture);
    },
  );

  route(
    'POST /api/cadModels/setThumb',
    { who: signedIn, body: { modelId: 'text', data: 'text' } },
    async (_, { user, body: { modelId, data } }) => {
      if (!modelId || !models.maySee(modelId, user)) throw notFound();
      const { _id } = await savePicture(data ?? '', `thumb_${modelId}.png`, { baseFile: modelId });
      // If two viewers open the model at once, the first one's picture stays.
      if (!models.setThumbnail(modelId, _id)) await fileStore.remove(_id);
    },
  );
};

import type { Context } from 'hono';

import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { forbidden, notFound, signedIn } from '../../core/request.ts';
import { createFileAccess, isOwnOrShared } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { serveFile, signedInReader } from '../files/transfer.ts';
import { createUploads } from '../files/uploads.ts';
import { createConversions } from './conversions.ts';
import { createDemoModels } from './demo/demo.ts';
import { takeInModels } from './intake.ts';
import { createModels } from './models.ts';
import { createScenes } from './scenes.ts';

const LISTING = { work: 5 };

/** What the library, the call history and the products ask. */
export const library: ApiFamily = (route, platform) => {
  const { records, service } = platform;
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const models = service(createModels);
  const scenes = service(createScenes);
  const demo = service(createDemoModels);
  takeInModels(platform);
  if (platform.settings.convertsDemoAtStart) void demo.made();

  function seen(id: string, user: StoredUser) {
    const model = models.get(id);
    if (!model || !models.maySee(id, user)) throw notFound();
    return model;
  }

  function owned(c: Context, id: string) {
    const user = signedIn(c, platform);
    if (seen(id, user).metadata.owner !== user._id) throw forbidden();
    return id;
  }

  route('POST /api/cadModels', { largestBody: Infinity }, async (c) => {
    const { _id } = await service(createUploads).receive(c, ['models']);
    return seen(_id, signedIn(c, platform));
  });

  route('GET /api/cadModels/models', LISTING, async (c) => {
    const user = signedIn(c, platform);
    await demo.madeOrLate();
    const own = models.all().filter((model) => isOwnOrShared(model, user));
    return [...own, ...scenes.list((picture) => isOwnOrShared(picture, user))];
  });

  route('GET /api/cadModels/productModels/', LISTING, (c) => {
    const user = signedIn(c, platform);
    // Not awaited: the catalogue shows nothing before this answer.
    void demo.made();
    return models
      .all()
      .filter(({ _id, metadata }) => metadata.converted?.hq && models.maySee(_id, user))
      .map(({ metadata, ...file }) => {
        const ownerEmail = records.users.get(metadata.owner ?? '')?.email;
        return Object.assign(file, { metadata: { ...metadata, ownerEmail } });
      });
  });

  route('GET /api/cadModels/callmodels/:callID', LISTING, (c) => {
    const callID = c.req.param('callID');
    if (!access.seesCall(callID, signedIn(c, platform))) throw notFound();
    return scenes.list(({ metadata }) => metadata?.callID === callID);
  });

  route('GET /api/cadModels/convert/:id', (c) => {
    void service(createConversions).convert(owned(c, c.req.param('id')));
  });

  route(
    'GET /api/cadModels/convertingstatus/:id',
    (c) => seen(c.req.param('id'), signedIn(c, platform)).metadata,
  );

  route('DELETE /api/cadModels/:id', (c) => fileStore.remove(owned(c, c.req.param('id'))));

  route('GET /api/cadModels/get/:id', (c) => {
    const user = signedInReader(c, platform);
    const picture = fileStore.get(c.req.param('id'));
    if (!picture?.contentType.startsWith('image/') || !access.mayRead(picture, user)) throw notFound();
    return serveFile(c, picture, fileStore);
  });
};

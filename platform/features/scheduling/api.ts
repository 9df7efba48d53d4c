import type { Context, Env } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { forbidden, hasFeature, notFound, signedIn, tokenOf } from '../../core/request.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { hostOf } from '../calls/owner.ts';
import { invitationsOf } from '../calls/plan.ts';
import { createFileStore } from '../files/fileStore.ts';
import { serveFile } from '../files/transfer.ts';
import { CONFIG } from './config.ts';
import { createPlanning, REQUEST } from './planning.ts';
import { openDetails } from './table.ts';
import { createViews } from './views.ts';

/** A description holds its pictures. */
const WITH_PICTURES = { largestBody: 10 * 1024 * 1024 };

export const scheduling: ApiFamily = (route, platform) => {
  const { records, service, signIns } = platform;
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const fileStore = service(createFileStore);
  const planning = service(createPlanning);
  const viewOf = service(createViews);
  const details = openDetails(records);

  function owned(c: Context<Env, '/:callID'>) {
    const user = signedIn(c, platform);
    const call = calls.planned(c.req.param('callID'));
    if (!call) throw notFound();
    if (hostOf(call, records.users)?._id !== user._id) throw forbidden();
    return { user, call };
  }

  function planner(c: Context) {
    const user = signedIn(c, platform);
    if (!hasFeature(records, user, 'SCHEDULING'))
      throw new HTTPException(403, { message: 'FEATURE_NOT_ENABLED' });
    return user;
  }

  route('GET /api/callControl-scheduling/get/config', () => CONFIG);

  route('GET /api/callControl-scheduling', { work: 20 }, (c) => {
    const user = signedIn(c, platform);
    return calls
      .allPlanned()
      .filter((call) => invitationsOf(call).some((one) => one.user === user._id))
      .map((call) => viewOf(call, { user }));
  });

  route(
    'POST /api/callControl-scheduling',
    { who: planner, body: REQUEST, ...WITH_PICTURES },
    async (_, { user, body }) => viewOf(await planning.save(user, body), { user }),
  );

  route('GET /api/callControl-scheduling/:callID', (c) => {
    const { user, call } = owned(c);
    return viewOf(call, { user });
  });

  route(
    'POST /api/callControl-scheduling/:callID',
    { who: owned, body: REQUEST, ...WITH_PICTURES },
    async (_, { user: { user, call }, body }) => viewOf(await planning.save(user, body, call), { user }),
  );

  route('DELETE /api/callControl-scheduling/:callID', (c) => planning.cancel(owned(c).call));

  route('GET /api/callControl-scheduling/invitation/:callID/:inviteID', (c) => {
    const { callID, inviteID } = c.req.param();
    const call = calls.invitation(callID, inviteID);
    if (!call) throw notFound();
    const user = signIns.user(tokenOf(c));
    return { ...viewOf(call, { user, inviteID }), joinInformation: conferences.joinInformation(call) };
  });

  route('GET /api/files/scheduledCallFile/:fileID/:callID/:inviteID', (c) => {
    const { fileID, callID, inviteID } = c.req.param();
    const isShown = calls.invitation(callID, inviteID) && details.get(callID)?.picture === fileID;
    const file = isShown && fileStore.get(fileID);
    if (!file) throw notFound();
    return serveFile(c, file, fileStore);
  });
};

import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

export const features: ApiFamily = (api, platform) => {
  // A client without a team asks with an empty one.
  api.get('/api/features/enabled', (c) => c.json({}));

  api.get('/api/features/enabled/:team', (c) => {
    const id = c.req.param('team');
    const { teams } = signedIn(c, platform);
    const enabled = teams.includes(id) ? platform.records.teams.get(id)?.features : undefined;
    return c.json(Object.fromEntries((enabled ?? []).map((feature) => [feature, { isEnabled: true }])));
  });
};

import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

export const features: ApiFamily = (route, platform) => {
  route('GET /api/features/enabled/', () => ({}));

  route('GET /api/features/enabled/:team', (c) => {
    const id = c.req.param('team');
    const { teams } = signedIn(c, platform);
    const enabled = teams.includes(id) ? platform.records.teams.get(id)?.features : undefined;
    return Object.fromEntries((enabled ?? []).map((feature) => [feature, { isEnabled: true }]));
  });
};

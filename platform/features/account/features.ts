import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

export const features: ApiFamily = (route, platform) => {
  // A guest sees what is shared in a call beside the conference too, and may join its 3D viewer.
  route('GET /api/features/enabled/', () => ({
    SPLITVIEW: { isEnabled: true },
    CAD_VIEWER: { isEnabled: true },
  }));

  route('GET /api/features/enabled/:team', (c) => {
    const id = c.req.param('team');
    const { teams } = signedIn(c, platform);
    const enabled = teams.includes(id) ? platform.records.teams.get(id)?.features : undefined;
    return Object.fromEntries((enabled ?? []).map((feature) => [feature, { isEnabled: true }]));
  });

  // Colleagues ask it of each other's teams, before they write to each other.
  route('GET /api/features/enabled/:feature/:team', (c) => {
    signedIn(c, platform);
    const { feature, team } = c.req.param();
    const isEnabled = platform.records.teams.get(team)?.features.some((id) => id.toLowerCase() === feature);
    if (!isEnabled) throw new HTTPException(404, { message: 'NotFound' });
    return { isEnabled };
  });
};

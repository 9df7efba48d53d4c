import type { TeamFeatures } from '../../../src/protocol/features.ts';
import type { ApiFamily } from '../../core/api.ts';
import { administrator, notFound, signedIn, tokenOf } from '../../core/request.ts';

/** What a team can have or lack. */
const OPTIONAL = [
  'AR_MODE',
  'CAD_MANAGER',
  'CAD_VIEWER',
  'CALL_IN',
  'CHAT',
  'HELP_SYSTEM',
  'INSTRUCTIONS',
  'INSTRUCTIONS_CARE',
  'LDAP',
  'MACHINES',
  'PRODUCTS',
  'PRODUCTS_CARE',
  'SCHEDULING',
  'SKILLS',
  'SPLITVIEW',
  'SSO',
  'TRAINING',
  'TRAINING_CARE',
  'USAGE_ANALYSIS',
  'WEBHOOKS',
];

/** What a new team begins with: all that its members work with, and nothing that changes what others rely on. */
export const USUAL = [
  'CAD_MANAGER',
  'CAD_VIEWER',
  'CHAT',
  'INSTRUCTIONS',
  'PRODUCTS',
  'SCHEDULING',
  'SPLITVIEW',
  'TRAINING',
];

/** The parts of the administration. People who do nothing else belong to no team that could lack them. */
export const ADMINISTRATION = ['SSO', 'LDAP', 'WEBHOOKS', 'MACHINES', 'SKILLS', 'USAGE_ANALYSIS'];

export const asFeatures = (ids: string[]): TeamFeatures =>
  Object.fromEntries(ids.map((id) => [id, { isEnabled: true }]));

export const features: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;

  route('GET /api/features/enabled/', (c) => {
    if (signIns.user(tokenOf(c))?.role === 'admin') return asFeatures(ADMINISTRATION);
    // A guest sees what is shared in a call beside the conference too, and may join its 3D viewer.
    return asFeatures(['SPLITVIEW', 'CAD_VIEWER']);
  });

  route('GET /api/features/enabled/:team', (c) => {
    const id = c.req.param('team');
    const { role, teams } = signedIn(c, platform);
    const enabled = teams.includes(id) ? records.teams.get(id)?.features : undefined;
    return asFeatures([...(enabled ?? []), ...(role === 'admin' ? ADMINISTRATION : [])]);
  });

  // Colleagues ask it of each other's teams, before they write to each other.
  route('GET /api/features/enabled/:feature/:team', (c) => {
    signedIn(c, platform);
    const { feature, team } = c.req.param();
    const isEnabled = records.teams.get(team)?.features.some((id) => id.toLowerCase() === feature);
    if (!isEnabled) throw notFound();
    return { isEnabled };
  });

  const optional = (enabled: string[] = []): TeamFeatures =>
    Object.fromEntries(OPTIONAL.map((id) => [id, { isEnabled: enabled.includes(id) }]));

  route('GET /api/features/optional/', (c) => {
    administrator(c, platform);
    return optional(USUAL);
  });

  route('GET /api/features/optional/:team', (c) => {
    administrator(c, platform);
    return optional(records.teams.get(c.req.param('team'))?.features);
  });
};

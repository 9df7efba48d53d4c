import type { FeatureList } from './bridge.ts';

/** A team's features as the server tells them. */
export type TeamFeatures = Record<string, { isEnabled?: boolean }>;

declare module './contract.ts' {
  interface FromServer {
    'features:updated': { team?: string; features?: TeamFeatures } | undefined;
  }
  interface ToWidgets {
    'features-init': { featureList: FeatureList };
  }
  interface Rest {
    /** A client without a team asks with an empty one. */
    'GET /api/features/enabled/': { answer: TeamFeatures };
    'GET /api/features/enabled/:team': { answer: TeamFeatures };
    /** The record's fields are the server's own. */
    'PUT /api/features/': { body: Record<string, unknown>; answer: unknown };
    /** Refused unless the team has the feature, which is named in lower case. */
    'GET /api/features/enabled/:feature/:team': { answer: unknown };
  }
}

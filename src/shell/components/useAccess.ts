import { useEffect, useReducer } from 'react';

import { useValue } from '../../ui/hooks/useValue.ts';
import type { FeatureRecord } from '../core/catalogue/feature.ts';
import type { Features } from '../core/catalogue/featureService.ts';
import { useShell } from '../core/useShell.ts';

/** Draws again whenever what a person may open could have changed: sign-in, page, or the lists of features. */
export function useAccess() {
  const { feature, auth, router, broadcasts } = useShell();
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  useValue(auth.user);
  useValue(router.current);
  useEffect(() => broadcasts.on('features:updated', drawAgain), [broadcasts]);
  return feature;
}

/** The features that may be opened now. */
export const accessible = (feature: Pick<Features, 'getFeatures'>, ids: string[]): FeatureRecord[] =>
  feature.getFeatures(ids).filter((entry): entry is FeatureRecord => entry.isAccessable());

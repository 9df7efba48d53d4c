import { onTestFinished } from 'vitest';

import type { LocalPlatform } from './localPlatform.ts';
import { person } from './person.ts';
import { arriveAs, open } from './roads.ts';

type Arrival = Parameters<typeof person>[1] & ({ as: string } | { at?: string });

/** Somebody who stays until the test ends: `as` a demo account on its start page, or as a guest `at` a path. */
export async function arrive({ address }: LocalPlatform, arrival: Arrival = {}) {
  const somebody = await person(address, arrival);
  onTestFinished(somebody.leave);
  await ('as' in arrival ? arriveAs(somebody, arrival.as) : open(somebody, arrival.at));
  return somebody;
}

import { expect, test } from 'vitest';

import { createOrientationLock } from './orientation.ts';

test('the phone is upright exactly while an upright page shows', () => {
  const asked: string[] = [];
  const follow = createOrientationLock({
    host: {
      orientation: { lock: async (to) => void asked.push(to), unlock: () => void asked.push('free') },
    },
    platform: { iOSApp: false, iOSVersion: -1 },
    app: { onEvent: () => () => {} },
    logger: { dev: () => {} },
    portrait: ['DASHBOARD', 'LOGIN'],
  });
  for (const page of ['DASHBOARD', 'LOGIN', 'GET_SERVICE', 'JOIN', 'DASHBOARD']) follow(page);
  expect(asked).toEqual(['portrait', 'free', 'portrait']);
});

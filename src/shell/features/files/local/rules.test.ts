import { expect, test } from 'vitest';

import { tileOf, type LocalSituation } from './rules.ts';

test.each<[Partial<LocalSituation> & { isRunning?: boolean }, string[]]>([
  [{}, ['hasMenu', 'hasUpload']],
  [{ isAllowedToSync: false }, ['hasMenu']],
  [{ inCall: true }, ['hasMenu']],
  [{ uploading: 'own' }, ['hasProgress', 'hasStop']],
  [{ uploading: 'own', inCall: true }, ['hasStop']],
  [{ uploading: 'other' }, ['isGreyed']],
  [{ opening: 'own' }, ['isOpening']],
  [{ isRunning: true }, []],
  [{ opening: 'other' }, ['isGreyed', 'hasUpload']],
])('with %j the tile of a recording has %j', ({ isRunning = false, ...situation }, marks) => {
  const calm = { uploading: undefined, opening: undefined, inCall: false, isAllowedToSync: true };
  const tile = Object.entries(tileOf({ id: 'own', isRunning }, { ...calm, ...situation }));
  expect(tile.filter(([, isSet]) => isSet).map(([name]) => name)).toEqual(marks);
});

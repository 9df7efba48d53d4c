import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

import { expect, test } from 'vitest';

import { textOf } from './fieldsOf.ts';

test('the beginning of a long text keeps nothing of the rest in memory', () => {
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const used = () => {
    collect();
    return process.memoryUsage().heapUsed;
  };
  const before = used();
  const names = Array.from({ length: 50 }, (_, count) =>
    textOf(Buffer.alloc(1_000_000, `Ünal ${count} `).toString(), 20),
  );
  expect(used() - before).toBeLessThan(10_000_000);
  expect(names[7]).toBe('Ünal 7 Ünal 7 Ünal 7');
});

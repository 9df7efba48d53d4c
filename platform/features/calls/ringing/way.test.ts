import { expect, it } from 'vitest';

import type { Standing } from '../conference/standing.ts';
import { wayTo, type Callee, type Way } from './way.ts';

it.each<[callee: string, Callee, caller: string, Standing | undefined, Way]>([
  ['in a call', { isThere: true }, 'is in it', 'present', 'enter'],
  ['in a call', { isThere: true, isExpecting: true }, 'was cut off from it', 'cutOff', 'enter'],
  ['in a call', { isThere: true }, 'is on the way in', 'entering', 'enter'],
  ['in a call', { isThere: true }, 'is rung into it', 'rung', 'enter'],
  ['in a call', { isThere: true }, 'looks after it', 'owner', 'enter'],
  ['cut off from a call', { isCutOff: true }, 'was cut off, too', 'cutOff', 'enter'],
  ['in a call', { isThere: true, isExpecting: true }, 'has hung up there', 'left', 'ring'],
  ['in a call', { isThere: true, isExpecting: true }, 'has nothing to do with it', 'colleague', 'ring'],
  ['in a call', { isThere: true }, 'was removed from it', 'removed', 'ring'],
  ['in no call', { isThere: true, isExpecting: true }, 'has their password', undefined, 'begin'],
  ['in no call', { isThere: true }, 'just calls', undefined, 'ring'],
  ['on a locked phone', { hasPhoneApp: true, isCutOff: true }, 'just calls', undefined, 'wake'],
  ['on a locked phone, in a call', { hasPhoneApp: true }, 'has hung up there', 'left', 'wake'],
  ['out of reach for a moment', { isCutOff: true }, 'just calls', undefined, 'wait'],
  ['gone', {}, 'just calls', undefined, 'unreachable'],
])('somebody %s (%o), whose caller %s (%s): %s', (_, callee, __, standing, way) => {
  expect(wayTo(callee, standing)).toBe(way);
});

/*
 * Checks the codecs, the mix and the voice buffer each on its own, mostly with frames of one
 * value, so that a single sample tells which frame came out.
 */
import { expect, test } from 'vitest';

import { addUp, mixFor } from './audioRoom.ts';
import { aLaw, muLaw } from './g711.ts';
import { createVoice } from './voice.ts';

const frame = (value: number) => new Int16Array(160).fill(value);

test.each([
  ['mu-law', muLaw, { 0xff: 0, 0x80: 32_124, 0x00: -32_124 }],
  ['A-law', aLaw, { 0xd5: 8, 0xaa: 32_256, 0x2a: -32_256 }],
])('%s keeps a voice within its steps', (_name, codec, known) => {
  for (const [byte, sample] of Object.entries(known)) {
    expect(codec.decode(Buffer.from([Number(byte)]))[0]).toBe(sample);
  }
  const samples = Int16Array.from({ length: 320 }, (_, index) => (index - 160) * 200);
  const heard = codec.decode(codec.encode(samples));
  for (const [index, sample] of samples.entries()) {
    // Steps widen with loudness, so the allowed error does too: 8 at silence, 1,008 at 30,000.
    expect(Math.abs(heard[index]! - sample)).toBeLessThanOrEqual(8 + Math.abs(sample) / 30);
  }
});

test('mixes everybody but the listener, and cuts what is too loud', () => {
  const sum = addUp([frame(20_000), frame(15_000), frame(-500)]);
  // 34,500 is cut to 32,767. The listener's 20,000 comes off before the cut, or the next line
  // would give 12,767.
  expect(mixFor(sum)[0]).toBe(32_767);
  expect(mixFor(sum, frame(20_000))[159]).toBe(14_500);
});

test('a voice starts with a little in hand and never falls far behind', () => {
  const voice = createVoice();
  voice.write(frame(1));
  expect(voice.read(160)).toBeNull();
  voice.write(frame(2));
  expect([voice.read(160)?.[0], voice.read(160)?.[0], voice.read(160)]).toEqual([1, 2, null]);

  // Nothing is read meanwhile, so frames 1 to 9 are dropped.
  for (let value = 1; value <= 11; value += 1) voice.write(frame(value));
  expect(voice.read(160)?.[0]).toBe(10);
});

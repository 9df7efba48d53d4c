/** The two telephone codecs: a byte a sample. Tables, because a room codes 50 frames a second for each voice. */
export interface G711 {
  decode(payload: Uint8Array): Int16Array;
  encode(samples: Int16Array): Buffer;
}

/**
 * The bits are stored inverted: 0x80 becomes 0x7f, so (120 + 132) << 7 = 32,256, less 132 is
 * 32,124.
 */
export const muLaw = createCodec((byte) => {
  const code = ~byte & 0xff;
  const magnitude = (((code & 0x0f) << 3) + 0x84) << ((code >> 4) & 0x07);
  return code & 0x80 ? 0x84 - magnitude : magnitude - 0x84;
});

export const aLaw = createCodec((byte) => {
  const code = byte ^ 0x55;
  const exponent = (code >> 4) & 0x07;
  const mantissa = ((code & 0x0f) << 4) + 8;
  // Exponents 0 and 1 share one step size, so neither is shifted.
  const magnitude = exponent === 0 ? mantissa : (mantissa + 0x100) << (exponent - 1);
  return code & 0x80 ? magnitude : -magnitude;
});

function createCodec(expand: (byte: number) => number): G711 {
  const samples = Int16Array.from({ length: 256 }, (_, byte) => expand(byte));
  const bytes = nearestBytes(samples);
  return {
    decode: (payload) => Int16Array.from(payload, (byte) => samples[byte] ?? 0),
    encode(frame) {
      const payload = Buffer.allocUnsafe(frame.length);
      for (const [index, sample] of frame.entries()) payload[index] = bytes[sample + 32_768] ?? 0;
      return payload;
    },
  };
}

/** Finds the byte whose sound is nearest to each of the 65,536 samples. */
function nearestBytes(samples: Int16Array): Uint8Array {
  const steps = [...samples.entries()].toSorted(([, a], [, b]) => a - b);
  const bytes = new Uint8Array(65_536);
  let step = 0;
  for (let sample = -32_768; sample < 32_768; sample += 1) {
    // Beyond the last step the distance is infinite, which ends the walk.
    const distance = (at: number) => Math.abs((steps[at]?.[1] ?? Infinity) - sample);
    // Samples rise, so the walk only goes forward. `<=` is needed to get past equal sounds: mu-law
    // has two bytes for 0, and with `<` the walk would stay at the first of them.
    while (distance(step + 1) <= distance(step)) step += 1;
    bytes[sample + 32_768] = steps[step]?.[0] ?? 0;
  }
  return bytes;
}

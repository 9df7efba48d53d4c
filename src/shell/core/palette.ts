interface Options {
  amount?: number;
  saturation?: number;
  lightness?: number;
  alpha?: number;
  steps?: number;
  exclude?: { start: number | null; length: number | null };
  start?: number;
  conversion?: string;
  output?: string;
}

interface Hsla {
  h: number;
  s: number;
  l: number;
  a: number;
}

/** Evenly spaced hues, for people and pens that must be told apart. */
export function palette(options: Options = {}): unknown[] {
  const { saturation = 75, lightness = 50, alpha = 1, steps = 1, start = 0, exclude } = options;
  const { conversion = 'hsla', output = 'string' } = options;
  let { amount = 24 } = options;
  const distance = Math.trunc(360 / amount);

  const colors: Hsla[] = [];
  for (let turn = start; turn < amount * steps + start; turn += steps) {
    const angle = turn * distance;
    // Every full turn begins one step further, or the second would repeat the first.
    const hue = (angle % 360) + Math.floor(angle / 360) * distance;
    const gap = hue - (exclude?.start ?? 0);
    if (exclude?.start && exclude.length && gap >= 0 && gap < exclude.length) amount++;
    else colors.push({ h: hue, s: saturation, l: lightness, a: alpha });
  }

  const isText = output === 'string';
  return colors.map((color) => {
    if (conversion === 'hex' || conversion === 'hexa') return toHex(color, conversion === 'hexa');
    if (conversion === 'rgb' || conversion === 'rgba') {
      const { r, g, b, a } = toRgba(color);
      return isText ? `rgba(${r},${g},${b},${a})` : { r, g, b, a };
    }
    return isText ? `hsla(${color.h},${color.s}%,${color.l}%,${color.a})` : color;
  });
}

function toHex({ h, s, l, a }: Hsla, hasAlpha: boolean): string {
  const light = l / 100;
  const spread = (s / 100) * Math.min(light, 1 - light);
  const channels = [0, 8, 4].map((n) => {
    const k = (n + h / 30) % 12;
    return light - spread * Math.max(-1, Math.min(k - 3, 9 - k, 1));
  });
  if (hasAlpha) channels.push(a);
  return `#${channels.map((value) => hexOf(Math.round(value * 255))).join('')}`;
}

const hexOf = (channel: number) => channel.toString(16).padStart(2, '0');

function toRgba({ h, s, l, a }: Hsla) {
  const light = l / 100;
  const chroma = (1 - Math.abs(2 * light - 1)) * (s / 100);
  const second = chroma * (1 - Math.abs(((h / 60) % 2) - 1));
  const sectors = [
    [chroma, second, 0],
    [second, chroma, 0],
    [0, chroma, second],
    [0, second, chroma],
    [second, 0, chroma],
    [chroma, 0, second],
  ];
  const [r, g, b] = (sectors[Math.floor(h / 60)] ?? [0, 0, 0]).map((value) =>
    Math.round((value + light - chroma / 2) * 255),
  );
  return { r, g, b, a };
}

export type PathParams = Record<string, string>;

const nameOf = (part: string) => part.replace(/^:|[?*]$/g, '');
const segments = (path: string) => path.split('/').filter(Boolean);

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/**
 * The parameters that `path` gives to `pattern`, or null when it doesn't fit. `:name` takes one segment, `:name?` may
 * be missing, `:name*` takes all that follow as one value with its "/". With `prefix`, the pattern need only fit the
 * beginning of the path.
 */
export function matchPath(
  pattern: string,
  path: string,
  { prefix = false }: { prefix?: boolean } = {},
): PathParams | null {
  const wanted = segments(pattern);
  const given = segments(path);
  if (given.length > wanted.length && !prefix && !pattern.endsWith('*')) return null;
  const params: PathParams = {};
  for (const [position, part] of wanted.entries()) {
    const segment = given[position];
    if (segment === undefined) {
      if (part.startsWith(':') && /[?*]$/.test(part)) continue;
      return null;
    }
    if (part.endsWith('*')) params[nameOf(part)] = given.slice(position).map(decode).join('/');
    else if (part.startsWith(':')) params[nameOf(part)] = decode(segment);
    else if (part !== segment) return null;
  }
  return params;
}

/** The path that `matchPath` reads the same parameters from; the first empty `:name?` ends it. */
export function fillPath(pattern: string, params: Readonly<Record<string, unknown>> = {}): string {
  const path: string[] = [];
  for (const part of segments(pattern)) {
    if (!part.startsWith(':')) {
      path.push(part);
      continue;
    }
    const name = nameOf(part);
    const value = String(params[name] ?? '');
    if (value === '') {
      if (/[?*]$/.test(part)) break;
      throw new Error(`The path "${pattern}" needs "${name}".`);
    }
    path.push(...(part.endsWith('*') ? value.split('/') : [value]).map(encodeURIComponent));
  }
  return `/${path.join('/')}`;
}

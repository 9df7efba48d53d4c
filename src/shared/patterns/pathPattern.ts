export type PathParams = Record<string, string>;

const nameOf = (part: string) => part.replace(/^:|[?*]$/g, '');
const segments = (path: string) => path.split('/').filter(Boolean);

/** Browsers and proxies walk through folders by "." and "..", some also by their escaped forms. */
const STEP = /(^|[/\\]|%2f|%5c)(\.|%2e){1,2}($|[/\\]|%2f|%5c)/i;

export const isStep = (text: string) => STEP.test(text);

/** A value in a path. One that would lead out of its place there is refused. */
export function segmentOf(value: unknown): string {
  const text = String(value);
  if (isStep(text)) throw new Error(`A path can't hold "${text}".`);
  return encodeURIComponent(text);
}

/** Signs that end sentences, also escaped and in other scripts. No path of ours ends with any of them. */
const SENTENCE_END = /(?:[.,;:!?)'"]|%2[02]|%3E|(?:%C2|%D8|%E[23]%80|%EF%BC)%..){1,9}$/i;

/** Removes the end of a sentence from a path. People who copy a link out of a message may take it along. */
export const withoutSentenceEnd = (path: string) => path.replace(SENTENCE_END, '');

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
 * beginning of the path. What `fillPath` would refuse fits nothing.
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
  return Object.values(params).some(isStep) ? null : params;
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
    path.push(...(part.endsWith('*') ? value.split('/') : [value]).map(segmentOf));
  }
  return `/${path.join('/')}`;
}

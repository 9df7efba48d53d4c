/** Safari before 17.4, and every browser on such an iPhone, lacks these two, and has all else that is needed here. */
const LATER_FUNCTIONS = [
  {
    owner: AbortSignal,
    name: 'any',
    value(signals: AbortSignal[]) {
      const life = new AbortController();
      const ended = signals.find(({ aborted }) => aborted);
      if (ended) life.abort(ended.reason);
      for (const signal of signals) {
        signal.addEventListener('abort', () => life.abort(signal.reason), {
          signal: life.signal,
          once: true,
        });
      }
      return life.signal;
    },
  },
  {
    owner: URL,
    name: 'canParse',
    value(address: string, base?: string) {
      try {
        return Boolean(new URL(address, base));
      } catch {
        return false;
      }
    },
  },
];

/** Each page calls it before anything else. */
export function equipOlderBrowsers() {
  for (const { owner, name, value } of LATER_FUNCTIONS)
    if (!(name in owner)) Object.defineProperty(owner, name, { configurable: true, writable: true, value });
}

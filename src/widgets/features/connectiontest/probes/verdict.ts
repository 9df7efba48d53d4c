/** In ms. Without a verdict by then a probe has failed. */
const PATIENCE = 5000;

/** Fails as soon as `signal` ends, whatever `work` does. */
export const abortable = <Answer>(work: Promise<Answer>, signal: AbortSignal): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const leave = () => reject(signal.reason);
    if (signal.aborted) leave();
    signal.addEventListener('abort', leave);
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', leave));
  });

/**
 * What `probe` answers, or `otherwise` when it fails or takes too long. Its signal ends with the wait, so that nothing
 * which it opened stays behind. Only the end of the whole run is a failure.
 */
export async function verdictOf<Answer>(
  probe: (signal: AbortSignal) => Promise<Answer>,
  otherwise: Answer,
  signal: AbortSignal,
  patience = PATIENCE,
): Promise<Answer> {
  signal.throwIfAborted();
  const life = new AbortController();
  const end = AbortSignal.any([signal, life.signal, AbortSignal.timeout(patience)]);
  try {
    return await abortable(probe(end), end);
  } catch {
    signal.throwIfAborted();
    return otherwise;
  } finally {
    life.abort();
  }
}

/** These actions carry secrets: the recording key, and the invitation that lets anybody in. */
const SECRET = ['update_user_encryption_key', 'join_request'];

/** Writes a sent or a received action to the console. */
export function trace(direction: '⬆' | '⬇', { name, params }: { name: string; params: unknown }): void {
  const received = name === 'error' ? '#c62828' : '#1565c0';
  const badge = `background: ${direction === '⬆' ? '#2e7d32' : received}; color: #fff; padding: 0 4px`;
  console.debug('%c%s', badge, `${direction} ${name}`, ...(SECRET.includes(name) ? [] : [params]));
}

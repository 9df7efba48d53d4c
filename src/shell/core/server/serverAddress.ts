/** A server's address as a person typed it, without slashes at its end; null when it is none. */
export function readServerAddress(text: string): string | null {
  try {
    const { protocol, username, password, origin, pathname } = new URL(text.trim());
    const isWeb = protocol === 'https:' || protocol === 'http:';
    return isWeb && !username && !password ? (origin + pathname).replace(/\/+$/, '') : null;
  } catch {
    return null;
  }
}

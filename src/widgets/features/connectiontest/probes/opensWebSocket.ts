export const opensWebSocket = (address: string, signal: AbortSignal): Promise<boolean> =>
  new Promise((resolve) => {
    // The browser takes an empty address for that of the page.
    if (!address) return resolve(false);
    const socket = new WebSocket(address);
    signal.addEventListener('abort', () => socket.close());
    socket.addEventListener('open', () => resolve(true));
    socket.addEventListener('close', () => resolve(false));
  });

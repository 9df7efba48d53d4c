export const opensWebSocket = (address: string, signal: AbortSignal): Promise<boolean> =>
  new Promise((resolve) => {
    // The browser would take it for the page's own address.
    if (!address) return resolve(false);
    const socket = new WebSocket(address);
    signal.addEventListener('abort', () => socket.close());
    socket.addEventListener('open', () => resolve(true));
    socket.addEventListener('close', () => resolve(false));
  });

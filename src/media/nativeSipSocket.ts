import type { Socket } from 'jssip/lib/Socket';

interface SocketOptions {
  url: string;
  timeout?: number;
  pingInterval?: number;
}

interface SocketEvent {
  webSocketId: string;
  callbackMethod: string;
  message?: string;
  code?: number;
  reason?: string;
}

/** The phone host's own WebSocket. */
export interface NativeSocketPlugin {
  wsConnect(
    options: SocketOptions,
    onEvent: (event: SocketEvent) => void,
    done: (answer: { webSocketId: string }) => void,
    failed: (failure: { code?: number; reason?: string; exception?: string }) => void,
  ): void;
  wsSend(webSocketId: string, data: unknown): void;
  wsClose(webSocketId: string, code: number, reason: string): void;
}

export const nativeSocketPlugin = () =>
  (globalThis as { CordovaWebsocketPlugin?: NativeSocketPlugin }).CordovaWebsocketPlugin;

/** Carries a SIP user agent's signalling over the phone host's own WebSocket. */
export class NativeSipSocket implements Socket {
  readonly url: string;
  readonly sip_uri: string;
  onconnect: Socket['onconnect'] = () => {};
  ondisconnect: Socket['ondisconnect'] = () => {};
  ondata: Socket['ondata'] = () => {};

  readonly #options: SocketOptions;
  #transport: string;
  /** Set while the socket connects, and with an id once it has. */
  #line?: { id?: string };

  constructor(url: string, options?: SocketOptions) {
    const { protocol, hostname, port } = new URL(url);
    if (protocol !== 'ws:' && protocol !== 'wss:') throw new TypeError('invalid WebSocket scheme');
    this.url = url;
    this.sip_uri = `sip:${hostname}${port && `:${port}`};transport=ws`;
    this.#transport = protocol.slice(0, -1).toUpperCase();
    // Nothing about certificates: on an iPhone any word on them, be it "no", has the plugin accept all.
    this.#options = options ?? { url, timeout: 30_000, pingInterval: 10_000 };
  }

  get via_transport(): string {
    return this.#transport;
  }

  set via_transport(value: string) {
    this.#transport = value.toUpperCase();
  }

  isConnected = (): boolean => this.#line?.id !== undefined;
  isConnecting = (): boolean => this.#line !== undefined && !this.isConnected();

  connect(): void {
    if (this.#line) return;
    const plugin = nativeSocketPlugin();
    if (!plugin) throw new Error('This app has no native WebSocket.');
    const line: { id?: string } = (this.#line = {});
    const lose = (isError: boolean, code?: number, reason?: string) => {
      if (this.#line !== line) return;
      this.#line = undefined;
      this.ondisconnect(isError, code, reason);
    };

    plugin.wsConnect(
      this.#options,
      ({ webSocketId, callbackMethod, message, code, reason }) => {
        if (this.#line !== line || line.id === undefined || webSocketId !== line.id) return;
        if (callbackMethod === 'onMessage') return this.ondata(message);
        console.warn(`Incoming ${callbackMethod} event`);
        // The hosts differ in how they name the end of a socket.
        if (/close|fail/i.test(callbackMethod)) lose(code !== 1000, code, reason);
      },
      ({ webSocketId }) => {
        // Given up while it connected.
        if (this.#line !== line) return plugin.wsClose(webSocketId, 1000, 'OK');
        line.id = webSocketId;
        this.onconnect();
      },
      ({ code, reason, exception }) => {
        lose(true, code, reason);
        console.error(
          `Failed to connect to WebSocket: code: ${code} reason: ${reason} exception: ${exception}`,
        );
      },
    );
  }

  disconnect(): void {
    const id = this.#line?.id;
    this.#line = undefined;
    if (id !== undefined) nativeSocketPlugin()?.wsClose(id, 1000, 'OK');
  }

  send(data: unknown): boolean {
    const id = this.#line?.id;
    if (id !== undefined) nativeSocketPlugin()?.wsSend(id, data);
    return id !== undefined;
  }
}

import type { CommunicationData, LiveSocket } from '../../protocol/bridge.ts';
import type { WidgetsEnvelope } from '../../protocol/connection.ts';
import type { SocketEvents, ToServer } from '../../protocol/contract.ts';
import { toRecord } from '../../shared/socketPayload.ts';
import type { ShellBridge } from './bridge.ts';
import type { WidgetsStore } from './store.ts';
import { meSlice, UNREGISTERED } from './userSlice.ts';

interface Needs {
  shellBridge: Pick<ShellBridge, 'on'>;
  widgetsStore: Pick<WidgetsStore, 'dispatch' | 'getState'>;
  frame?: Pick<Window, 'addEventListener'>;
}

type Handler = (payload: any) => void;

/** The app's way to the shell's socket. Until the socket is handed over, messages wait in the order they were sent. */
export function createSocketService({ shellBridge, widgetsStore, frame = window }: Needs) {
  const { dispatch, getState } = widgetsStore;
  let socket: LiveSocket | undefined;
  let tokens: Pick<WidgetsEnvelope, 'token' | 'serviceToken' | 'serviceID'> = {};
  const listeners = new Set<{ event: keyof SocketEvents; handler: Handler }>();
  let waiting: { event: keyof ToServer; payload: unknown }[] = [];

  const setIdentity = (identity: { id: string | null; name: string }) => {
    const { id, name } = getState().user.me.socket;
    if (id === identity.id && name === identity.name) return;
    dispatch(meSlice.action('USER/UPDATE_SOCKET_INFORMATION', { socket: identity }));
  };

  function extendSocketContent(payload: unknown): Record<string, unknown> & WidgetsEnvelope {
    const { user, socket: known } = getState().user.me;
    const from = { id: user?.email || known.id || tokens.serviceID || '', name: user?.name || known.name };
    setIdentity(from);
    return { ...toRecord(payload), ...tokens, from };
  }

  function emit(event: keyof ToServer, payload?: unknown): void {
    if (socket) socket.emit(event, extendSocketContent(payload));
    else waiting.push({ event, payload });
  }

  const listen = () => {
    for (const { event, handler } of listeners) socket?.on(event, handler);
  };
  const off = () => {
    for (const { event, handler } of listeners) socket?.off(event, handler);
  };

  function replace(data: Partial<CommunicationData>): void {
    const { token, serviceToken, serviceID, socketUser } = data;
    tokens = { token, serviceToken, serviceID };
    if (socketUser?.email && socketUser.name) setIdentity({ id: socketUser.email, name: socketUser.name });
    if (socket !== data.socket) {
      off();
      socket = data.socket;
      listen();
    }
    const released = waiting;
    waiting = [];
    for (const { event, payload } of released) emit(event, payload);
  }

  shellBridge.on<Partial<CommunicationData>>('communication:data', (data) => {
    if (data.socket && data.socketUser) replace(data);
  });
  // What goes out after a sign-out must not carry the former user's name.
  shellBridge.on('auth:reset', () => {
    tokens = { ...tokens, token: null };
    setIdentity(UNREGISTERED);
  });
  frame.addEventListener('pagehide', off);
  // A page that the browser kept, and shows again.
  frame.addEventListener('pageshow', (event) => {
    if (event.persisted) listen();
  });

  return {
    /** Hears an event of the server until the returned function is called or `signal` ends. */
    on(event: keyof SocketEvents, handler: Handler, { signal }: { signal?: AbortSignal } = {}): () => void {
      if (signal?.aborted) return () => {};
      const listener = { event, handler };
      listeners.add(listener);
      socket?.on(event, handler);
      const end = () => {
        if (listeners.delete(listener)) socket?.off(event, handler);
      };
      signal?.addEventListener('abort', end, { once: true });
      return end;
    },
    /** Adds who sends it, and the tokens; a plain value travels as `{ data }`. */
    emit,
    /** The identity that messages go out with. */
    get user() {
      return getState().user.me.socket;
    },
    /** Whether a message would reach the server now; otherwise it goes out when the connection is back. */
    get isConnected(): boolean {
      return socket?.connected === true;
    },
    /** The connection's id, once there is one. */
    get id(): string | undefined {
      return socket?.id;
    },
  };
}

export type SocketService = ReturnType<typeof createSocketService>;

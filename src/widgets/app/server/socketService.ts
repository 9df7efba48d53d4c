import type { CommunicationData, LiveSocket } from '../../../protocol/bridge.ts';
import type { WidgetsEnvelope } from '../../../protocol/connection.ts';
import type { On, Send, SocketEvents, ToServer } from '../../../protocol/contract.ts';
import { subscription } from '../../../shared/events.ts';
import { toRecord } from '../../../shared/requests/socketPayload.ts';
import type { ShellBridge } from '../bridge.ts';
import type { WidgetsStore } from '../store/store.ts';
import { meSlice, UNREGISTERED } from '../user/userSlice.ts';

interface Needs {
  shellBridge: Pick<ShellBridge, 'on'>;
  widgetsStore: Pick<WidgetsStore, 'dispatch' | 'getState'>;
  frame?: Pick<Window, 'addEventListener'>;
}

/** It is moved on when another socket comes. */
interface Listener {
  begin(): void;
  end(): void;
}

/** The app's way to the shell's socket. Until the socket is handed over, messages wait in the order they were sent. */
export function createSocketService({ shellBridge, widgetsStore, frame = window }: Needs) {
  const { dispatch, getState } = widgetsStore;
  let socket: LiveSocket | undefined;
  let tokens: Pick<WidgetsEnvelope, 'token' | 'serviceToken' | 'serviceID'> = {};
  const listeners = new Set<Listener>();
  let waiting: (() => void)[] = [];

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

  const emit: Send<ToServer> = (event, ...[payload]) => {
    const send = () => socket?.emit(event, extendSocketContent(payload));
    if (socket) send();
    else waiting.push(send);
  };

  const on: On<SocketEvents> = (event, handler, options) =>
    subscription(options, () => {
      const listener = { begin: () => socket?.on(event, handler), end: () => socket?.off(event, handler) };
      listeners.add(listener);
      listener.begin();
      return () => {
        listeners.delete(listener);
        listener.end();
      };
    });

  const listen = () => listeners.forEach(({ begin }) => begin());
  const off = () => listeners.forEach(({ end }) => end());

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
    for (const send of released) send();
  }

  shellBridge.on('communication:data', (data) => {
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
    on,
    /** Adds who sends it, and the tokens; a plain value travels as `{ data }`. */
    emit,
    /** The identity that messages go out with. */
    get user() {
      return getState().user.me.socket;
    },
    /**
     * What the server may call this client, the surer first. It may know an invited guest by their number: their address
     * can be that of another member.
     */
    get ids(): string[] {
      const { id } = getState().user.me.socket;
      return [tokens.token ? undefined : tokens.serviceID, id].filter((one) => typeof one === 'string');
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

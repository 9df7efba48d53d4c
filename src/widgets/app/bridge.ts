import { TO_SHELL, TO_WIDGETS, type BridgeMessage } from '../../protocol/bridge.ts';
import { events } from '../../shared/events.ts';

export interface ShellBridge {
  /** Hears a message of the shell until the returned function is called or `signal` ends. */
  on<T = any>(
    eventName: string,
    handler: (content: T) => void,
    options?: { signal?: AbortSignal },
  ): () => void;
  /** The shell has handled the message when this returns; one sent before the handshake is lost. */
  send(eventName: string, content?: unknown): void;
  /** Runs `start` once the shell listens: at once, or right after the hand-over. */
  onReady(start: () => void): void;
}

/** The widgets app's end of the bridge: messages come in on the frame's window and go out on its document. */
export function createShellBridge(frame: Window = window): ShellBridge {
  const messages = events();
  let waiting = events();
  let ready = false;

  const send = (eventName: string, content?: unknown) => {
    frame.document.dispatchEvent(
      new CustomEvent<BridgeMessage>(TO_SHELL, { detail: { eventName, content } }),
    );
  };

  frame.addEventListener(TO_WIDGETS, (event) => {
    const { eventName, content } = (event as CustomEvent<BridgeMessage>).detail;
    if (eventName === 'communication:ready') {
      ready = true;
      // While this answer is delivered, the shell sends features and hand-over: who waits finds them in the store.
      send('communication:ready', true);
      const { send: start } = waiting;
      waiting = events();
      start('ready');
    }
    messages.send(eventName, content);
  });

  return {
    on: messages.on,
    send,
    onReady(start) {
      if (ready) start();
      else waiting.on('ready', start);
    },
  };
}

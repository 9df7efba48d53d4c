import { TO_SHELL, TO_WIDGETS, type BridgeMessage } from '../../protocol/bridge.ts';
import type { On, Send, ToShell, ToWidgets } from '../../protocol/contract.ts';
import { events } from '../../shared/events.ts';

declare global {
  interface WindowEventMap {
    [TO_WIDGETS]: CustomEvent<{ eventName: keyof ToWidgets; content: ToWidgets[keyof ToWidgets] }>;
  }
}

export interface ShellBridge {
  on: On<ToWidgets>;
  /** The shell has handled the message when this returns; one sent before the handshake is lost. */
  send: Send<ToShell>;
  /** Runs `start` once the shell listens: at once, or right after the hand-over. */
  onReady(start: () => void): void;
}

/** The widgets app's end of the bridge: messages come in on the frame's window and go out on its document. */
export function createShellBridge(frame: Window = window): ShellBridge {
  const messages = events<ToWidgets>();
  let waiting = events<{ ready: void }>();
  let ready = false;

  const send: Send<ToShell> = (eventName, ...[content]) => {
    frame.document.dispatchEvent(
      new CustomEvent<BridgeMessage>(TO_SHELL, { detail: { eventName, content } }),
    );
  };

  frame.addEventListener(TO_WIDGETS, (event) => {
    const { eventName, content } = event.detail;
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

/** For tests: the real core, between a shell and a server that the test plays. */
import { TO_SHELL, TO_WIDGETS, type BridgeMessage, type KeptWork } from '../../protocol/bridge.ts';
import { gather, type Plugin } from './plugin.ts';
import { createWidgets } from './widgets.ts';

type Listener = (payload: unknown) => void;

/** A shell with a frame of its own. */
export function playShell() {
  const frame = Object.assign(new EventTarget(), {
    document: new EventTarget(),
    location,
    history,
  }) as Window;
  const heard: BridgeMessage[] = [];
  frame.document.addEventListener(TO_SHELL, (event) => {
    if (event instanceof CustomEvent) heard.push(event.detail);
  });
  return {
    frame,
    heard,
    send(eventName: string, content?: unknown) {
      frame.dispatchEvent(new CustomEvent(TO_WIDGETS, { detail: { eventName, content } }));
    },
  };
}

function playServer() {
  let listeners: [event: string, listener: Listener][] = [];
  const heard: [event: string, payload: Record<string, unknown>][] = [];
  return {
    heard,
    send(event: string, payload?: unknown) {
      for (const [name, listener] of listeners) if (name === event) listener(payload);
    },
    socket: {
      connected: true,
      emit: (event: string, payload: Record<string, unknown>) => heard.push([event, payload]),
      on: (event: string, listener: Listener) => (listeners = [...listeners, [event, listener]]),
      off: (event: string, listener: Listener) =>
        (listeners = listeners.filter(([name, known]) => name !== event || known !== listener)),
    },
  };
}

/** Keeps work as the shell does, beyond any screen. */
function keepInMemory(): KeptWork {
  const works = new Map<string, object>();
  return {
    names: () => [...works.keys()],
    find: <Work extends object>(name: string) => works.get(name) as Partial<Work> | undefined,
    keep: (name, work) => void works.set(name, work),
    drop: (name) => void works.delete(name),
  };
}

/** Starts the app with `plugins`, without drawing it. The line to the server is up. */
export function startWidgets(...plugins: Plugin[]) {
  const shell = playShell();
  const { atStart, slices } = gather(plugins);
  const widgets = createWidgets(slices, shell.frame);
  for (const create of atStart) widgets.service(create);

  const server = playServer();
  shell.send('communication:data', { keptWork: keepInMemory() });
  shell.send('register');
  const handOver = (data: object = {}) =>
    shell.send('communication:data', { socket: server.socket, socketUser: {}, ...data });
  return { widgets, shell, server, handOver };
}

export type StartedWidgets = ReturnType<typeof startWidgets>;

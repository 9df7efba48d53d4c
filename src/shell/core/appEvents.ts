import { state, type State } from '../../shared/state.ts';
import type { App } from './app.ts';
import type { Logger } from './logger.ts';

export interface AppState {
  offline: boolean;
  registered: boolean;
  inIntent: boolean;
  lowPowerMode: boolean;
}

export type AppEvent =
  | 'ready'
  | 'afterUpdate'
  | 'resume'
  | 'pause'
  | 'stop'
  | 'permissionsGranted'
  | 'resize'
  | 'orientation'
  | 'blur'
  | 'focus'
  | 'connect'
  | 'disconnect'
  | 'reconnect'
  | 'register'
  | 'locationchange'
  | 'hostnamemissmatch'
  | 'fsconfig'
  | 'config'
  | 'languagechange'
  | 'offline'
  | 'online'
  | 'audioroute-changed'
  | 'theme-changed';

interface EventRules {
  /** Only the bus's own sources raise it. */
  isInternal?: true;
  /** Happens once; who asks later is told at once. */
  isOnce?: true;
  changes?: Partial<AppState>;
}

const isOnline = { offline: false };
const isOffline = { offline: true };

const EVENTS: Record<AppEvent, EventRules> = {
  ready: { isInternal: true, isOnce: true },
  afterUpdate: {},
  resume: { isInternal: true },
  pause: { isInternal: true },
  stop: { isInternal: true },
  permissionsGranted: {},
  resize: { isInternal: true },
  orientation: { isInternal: true },
  blur: { isInternal: true },
  focus: { isInternal: true },
  connect: { changes: isOnline },
  disconnect: { changes: isOffline },
  reconnect: { changes: isOnline },
  register: { changes: { offline: false, registered: true } },
  locationchange: { isInternal: true },
  hostnamemissmatch: { isInternal: true },
  fsconfig: {},
  config: { isInternal: true },
  languagechange: { isInternal: true },
  offline: { changes: isOffline },
  online: { changes: isOnline },
  'audioroute-changed': {},
  'theme-changed': { isInternal: true },
};

type Listener = (payload?: any) => void;

interface AppEvents extends Pick<App, 'onEvent' | 'removeEvent' | 'trigger' | 'state'> {
  stateChanges: State<AppState>;
  /** Raises any event; for its own source only. */
  fire(name: AppEvent, payload?: unknown): void;
}

export function createAppEvents(logger: Pick<Logger, 'event'>): AppEvents {
  const listeners = new Map<AppEvent, Listener[]>();
  const fired = new Set<AppEvent>();
  const stateChanges = state<AppState>({
    offline: true,
    registered: false,
    inIntent: false,
    lowPowerMode: false,
  });

  function listenersOf(name: AppEvent, listener: unknown): Listener[] {
    if (!Object.hasOwn(EVENTS, name)) throw new Error(`There is no ${name} event`);
    if (typeof listener !== 'function') throw new Error(`There is no ${String(listener)} callback`);
    const held = listeners.get(name) ?? [];
    listeners.set(name, held);
    return held;
  }

  function fire(name: AppEvent, payload?: unknown) {
    const { isOnce, changes } = EVENTS[name];
    logger.event(name, payload);
    if (isOnce) fired.add(name);
    if (changes) stateChanges.set({ ...stateChanges.get(), ...changes });
    for (const hear of [...(listeners.get(name) ?? [])]) hear(payload);
  }

  return {
    stateChanges,
    // Others write single fields, and screens hear of it.
    state: new Proxy({} as AppState, {
      get: (_, field: keyof AppState) => stateChanges.get()[field],
      set(_, field: keyof AppState, value) {
        stateChanges.set({ ...stateChanges.get(), [field]: value });
        return true;
      },
    }),
    fire,
    onEvent(name, listener) {
      const held = listenersOf(name, listener);
      if (fired.has(name)) listener();
      else held.push(listener);
    },
    removeEvent(name, listener) {
      const held = listenersOf(name, listener);
      const position = held.indexOf(listener);
      if (position < 0) throw new Error('There is no such event callback registered');
      held.splice(position, 1);
    },
    trigger(name, payload) {
      try {
        if (!Object.hasOwn(EVENTS, name)) {
          throw new Error(
            `Triggered a non-existing event called ${name} that you are not supposed to call yourself`,
          );
        }
        if (EVENTS[name].isInternal) throw new Error(`Triggered an internal event ${name}`);
        fire(name, payload);
      } catch (error) {
        console.error(error);
      }
    },
  };
}

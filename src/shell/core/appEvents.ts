import type { ClientConfig } from '../../protocol/connection.ts';
import type { On, Send } from '../../protocol/contract.ts';
import { subscription } from '../../shared/events.ts';
import { state, type State } from '../../shared/state.ts';
import type { Logger } from './reports/logger.ts';

export interface AppState {
  offline: boolean;
  registered: boolean;
  inIntent: boolean;
  /** Only the phone apps sleep. */
  asleep: boolean;
  lowPowerMode: boolean;
}

/** What happens to the app as a whole. `unknown` marks events of the window or the host whose content nobody reads. */
export interface AppEvents {
  ready: unknown;
  afterUpdate: void;
  resume: unknown;
  pause: unknown;
  stop: unknown;
  permissionsGranted: void;
  resize: unknown;
  orientation: unknown;
  blur: unknown;
  focus: unknown;
  connect: void;
  disconnect: void;
  reconnect: void;
  register: void;
  locationchange: unknown;
  hostnamemissmatch: void;
  fsconfig: void;
  config: ClientConfig;
  /** The language has changed to the one with this code. */
  languagechange: string;
  offline: unknown;
  online: unknown;
  'audioroute-changed': unknown;
  'theme-changed': 'light' | 'dark';
}

export type AppEvent = keyof AppEvents;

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
  resume: { isInternal: true, changes: { asleep: false } },
  pause: { isInternal: true, changes: { asleep: true } },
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

export interface AppEventBus {
  onEvent: On<AppEvents>;
  removeEvent<Name extends AppEvent>(name: Name, listener: (payload: AppEvents[Name]) => void): void;
  trigger: Send<AppEvents>;
  state: AppState;
  stateChanges: State<AppState>;
  /** Raises any event; for its own source only. */
  fire: Send<AppEvents>;
}

interface Listener {
  hear(payload?: unknown): void;
}

export function createAppEvents(logger: Pick<Logger, 'event'>): AppEventBus {
  const listeners = new Map<AppEvent, Listener[]>();
  const fired = new Set<AppEvent>();
  const stateChanges = state<AppState>({
    offline: true,
    registered: false,
    inIntent: false,
    asleep: false,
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
    const held = listeners.get(name) ?? [];
    for (const listener of [...held]) if (held.includes(listener)) listener.hear(payload);
  }

  return {
    stateChanges,
    // Others may write single fields, of which `stateChanges` then tells.
    state: new Proxy({} as AppState, {
      get: (_, field: keyof AppState) => stateChanges.get()[field],
      set(_, field: keyof AppState, value) {
        stateChanges.set({ ...stateChanges.get(), [field]: value });
        return true;
      },
    }),
    fire,
    onEvent(name, hear, options) {
      const held = listenersOf(name, hear);
      const listener: Listener = { hear };
      return subscription(options, () => {
        if (fired.has(name)) listener.hear();
        else held.push(listener);
        return () => {
          if (held.includes(listener)) held.splice(held.indexOf(listener), 1);
        };
      });
    },
    removeEvent(name, listener) {
      const held = listenersOf(name, listener);
      const position = held.findIndex(({ hear }) => hear === listener);
      if (position < 0) throw new Error('There is no such event callback registered');
      held.splice(position, 1);
    },
    trigger(name, ...[payload]) {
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

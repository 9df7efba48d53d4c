import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { vi } from 'vitest';

import { events } from '../../shared/events.ts';
import { services } from '../../shared/services.ts';
import { state } from '../../shared/state.ts';
import { createPanels } from '../core/overlays/panels.ts';
/** A shell to draw the frame in: its features, page and person are what the test says. */
import type { Transition } from '../core/router/router.ts';
import type { Shell } from '../core/shell.ts';
import { ShellContext } from '../core/useShell.ts';

interface Situation {
  /** Ids of what the person may open. */
  features?: string[];
  page?: string;
  user?: { name?: string; role?: string };
  platform?: Partial<Shell['platform']>;
  bottom?: string[];
}

export function fakeFrame(situation: Situation = {}, more: Partial<Record<keyof Shell, object>> = {}) {
  const { features = [], page = 'DASHBOARD', user = {}, platform = {}, bottom = [] } = situation;
  const broadcasts = events();
  const current = state<Transition | null>({ name: page, params: {} });
  const listeners = new Set<() => void>();
  const router = {
    current,
    before: () => {},
    after: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    go: vi.fn(async (name: string) => {
      current.set({ name, params: {} });
      for (const tell of listeners) tell();
      return true;
    }),
  };
  const opened = vi.fn<(id: string, params?: object, asDialog?: boolean) => boolean>(() => true);
  const record = (id: string) => ({
    id,
    i18n: id,
    icon: 'home',
    description: null,
    isAccessable: () => features.includes(id),
  });
  const nothing = () => {};
  const panels = createPanels({ broadcasts, router: router as unknown as Shell['router'] });
  const shell = {
    app: {
      state: { offline: false },
      stateChanges: state({ offline: false }),
      onEvent: nothing,
      removeEvent: nothing,
      canShare: () => false,
    },
    auth: {
      user: state(user),
      getCurrentUser: () => user,
      getInitials: () => '',
      getRole: () => user.role,
      isLoggedIn: () => user.role !== undefined,
      logout: vi.fn(async () => {}),
    },
    broadcasts,
    callControl: { getCallID: () => '' },
    dialogs: { show: vi.fn(async () => {}), isOpen: () => true },
    feature: {
      open: opened,
      getFeature: record,
      getFeatures: (ids: string[]) => ids.map(record),
      getCurrent: () => ({ feature: current.get()?.name }),
      isActive: (id: string) => current.get()?.name === id,
    },
    host: { on: nothing },
    logger: { error: vi.fn(), warn: nothing },
    page: { deviceReady: { ready: false } },
    panels,
    places: { abovePages: [], atPicture: [], belowName: [], notificationPanel: [] },
    platform,
    service: services((): Shell => shell as unknown as Shell),
    qosProvider: { getConnectionType: () => 'LTE' },
    router,
    socket: { connected: false },
    sound: { isMuted: () => false },
    storage: {
      data: { credentials: { hostname: 'https://example.com' } },
      states: {},
      set: vi.fn(),
      features: { state: { default: { all: 'DASHBOARD' } } },
      app: {
        name: 'Remote',
        banner: { enabled: false },
        features: {
          dashboard: { disabled: [] },
          navbar: { additional_top: [], bottom },
          sidenav: { moduleList: [], settingModuleList: [], spacerModuleList: [], bottomModuleList: [] },
        },
      },
    },
    texts: { t: (key: string) => key, language: state('en') },
    toast: { show: vi.fn(), hide: nothing },
  };
  Object.assign(shell, more);
  const wrap = (content: ReactNode) => (
    <ShellContext value={shell as unknown as Shell}>{content}</ShellContext>
  );
  const show = (content: ReactNode) => render(content, { wrapper: ({ children }) => wrap(children) });
  const tell = (name: string, payload?: unknown) => act(() => broadcasts.send(name, payload));
  const goTo = (name: string) => act(async () => void (await router.go(name)));
  return { shell, panels, router, opened, show, tell, goTo };
}

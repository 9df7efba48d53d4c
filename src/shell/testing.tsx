import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { vi } from 'vitest';

import type { UserRecord } from '../protocol/user.ts';
import { clientVersion } from './core/buildProfile.ts';
import { fakeAddressBar, fakeHttp, fakePlatform, fakeSocket } from './core/fakes.ts';
import type { Host } from './core/host/host.ts';
import type { Platform } from './core/platform.ts';
import { joinPlugins, type Plugin } from './core/plugin.ts';
import { createLogger } from './core/reports/logger.ts';
import { createPageRecords } from './core/start/pageStart.ts';
import { createTexts } from './core/texts/texts.ts';
import { createLateCode } from './core/update/lateCode.ts';
import { offerNewBuild } from './core/update/newBuild.tsx';
import { ShellContext } from './core/useShell.ts';
import { createShell } from './createShell.ts';

export interface Situation {
  plugins?: Plugin[];
  /** What the person's team has. The catalogue's rules still say who may open it. */
  features?: string[];
  /** The page that shows. */
  page?: string;
  user?: Partial<UserRecord>;
  platform?: Partial<Platform>;
  host?: Partial<Host>;
  /** The server's answers, as `fakeHttp` takes them. */
  answers?: Record<string, unknown>;
  /** Text tables by language; a text that none has reads as its key. */
  tables?: Record<string, Record<string, string>>;
}

const fsConfig = { username: 'user', hostname: 'media.example', password: '' };

const Blank = () => null;

/** A blank page and dialog for each name that no plugin brings, so that it opens. */
function blanks(names: string[], plugins: Plugin[]): Plugin {
  const { routes, dialogs } = joinPlugins(plugins);
  const hasRoute = (name: string) => routes.some((route) => route.name.toUpperCase() === name.toUpperCase());
  return {
    routes: [...new Set(names)]
      .filter((name) => !hasRoute(name))
      .map((name) => ({ name, path: `/${name}`, page: async () => ({ default: Blank }) })),
    dialogs: Object.fromEntries(names.filter((name) => !dialogs[name]).map((name) => [name, Blank])),
  };
}

/** The real core, started and on its page. Socket, server, texts and address bar are stand-ins, and it logs nothing. */
export async function testShell(situation: Situation = {}) {
  const { plugins = [], features = [], page = 'DASHBOARD', user = {}, tables = {} } = situation;
  const team = Object.fromEntries(features.map((id) => [id, { isEnabled: true }]));
  const { socket, sent, receive } = fakeSocket();
  const answers = {
    [`GET /api/connection?version=${clientVersion.version}`]: {
      serviceId: '123456789',
      password: '12345',
      serviceToken: '',
      versions: { client: clientVersion, server: {} },
    },
    [`GET /api/features/enabled/${user.team ?? ''}`]: team,
    ...situation.answers,
  };
  let server!: ReturnType<typeof fakeHttp>;

  localStorage.clear();
  const shell = createShell(
    {
      page: createPageRecords(),
      host: { on() {}, ...situation.host },
      platform: fakePlatform(situation.platform),
      accessToken: null,
    },
    joinPlugins([...plugins, blanks(['DASHBOARD', page, ...features], plugins)]),
    {
      createAddressBar: () => fakeAddressBar(),
      createHttp: ({ storage }) => (server = fakeHttp(storage, answers)).http,
      // What loads later would come after the test's end, when there is no page any more.
      createLateCode: (needs) => createLateCode(needs, async () => ({ offerNewBuild })),
      createLogger: (needs) =>
        createLogger({ ...needs, storage: { ...needs.storage, logging: { levels: [], disable: true } } }),
      createSocket: () => socket,
      createTexts: () => createTexts(async (code) => tables[code] ?? {}),
    },
  );
  const { auth, feature, router, storage, texts, toast } = shell;
  // The build's profile is shared by all tests of a file.
  storage.app = structuredClone(storage.app);
  auth.setCurrentUser(user);
  await texts.use('en');
  await feature.prepareEnabled();
  await feature.get({ force: true });
  storage.states.appReady = true;
  await router.go(page);
  if (router.current.get()?.name !== page) throw new Error(`The page ${page} is closed to this person.`);
  shell.app.trigger('register');
  server.requests.length = 0;

  const wrapper = ({ children }: { children: ReactNode }) => (
    <ShellContext value={shell}>{children}</ShellContext>
  );
  return {
    shell,
    answers,
    requests: server.requests,
    sent,
    receive,
    opened: vi.spyOn(feature, 'open'),
    said: vi.spyOn(toast, 'show'),
    show: (content: ReactNode) => render(content, { wrapper }),
    goTo: (name: string, params = {}) => act(() => router.go(name, params)),
    /** The server confirms a call; its page opens where the test has one. */
    enterCall: (callID: string) => act(async () => receive('callControl:callJoined', { callID, fsConfig })),
  };
}

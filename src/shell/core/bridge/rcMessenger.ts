import {
  TO_SHELL,
  TO_WIDGETS,
  type BridgeMessage,
  type CommunicationData,
  type Bookmarks,
  type KeptWork,
  type ScreenChange,
} from '../../../protocol/bridge.ts';
import type { On, Send, ToShell, ToWidgets } from '../../../protocol/contract.ts';
import { subscription } from '../../../shared/events.ts';
import type { App } from '../app.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Connection } from '../connection.ts';
import type { Host } from '../host/host.ts';
import type { Logger } from '../reports/logger.ts';
import { follow, type Steps } from '../router/steps.ts';
import type { Socket } from '../server/socket.ts';
import type { Storage } from '../storage/storage.ts';

/** Carries the shell's messages to the widgets app in its frame, and back. */
export interface RcMessenger {
  /** A handler registered inside a ready hook ends with the hook, or is replaced at the next handshake. */
  on: On<ToShell>;
  hasListener(eventName: keyof ToShell): boolean;
  /** Sends to every open frame; during a handshake only to the frame that is greeted. */
  send: Send<ToWidgets>;
  /** Runs at every handshake until the returned function is called: register a page's handlers there. */
  onReady(hook: () => void): () => void;
  /** Shakes hands with a frame that has loaded; false when no widgets app answers in it. */
  register(frame: HTMLIFrameElement, place?: { isInDialog?: boolean }): boolean;
  /** The window of the frame on top. */
  currentView(): Window | null | undefined;
  /**
   * Leads back, in a dialog's frame on top, to the screen from which the shown one was opened. Returns false when there
   * is none.
   */
  stepBack(): boolean;
}

interface Needs {
  socket: Socket;
  auth: Pick<Auth, 'getCurrentUser' | 'getServiceToken' | 'getToken' | 'isLoggedIn' | 'user'>;
  connection: Pick<Connection, 'serviceInformation'>;
  storage: Pick<Storage, 'data' | 'app' | 'fsConfig'>;
  app: Pick<App, 'getLanguage' | 'onEvent'>;
  broadcasts: Pick<Broadcasts, 'on'>;
  host: Pick<Host, 'handOver'>;
  keptWork: KeptWork;
  bookmarks: Bookmarks;
  logger: Pick<Logger, 'error'>;
}

interface Handler {
  eventName: keyof ToShell;
  handle(content: unknown): void;
  /** The ready hook that registered it, which replaces it at the next handshake. */
  owner: Hook | null;
}

/** An object of its own for each registration, so that a function given twice is two hooks. */
interface Hook {
  run: () => void;
}

/** What is meant for the page's screen alone: a frame in a dialog over the conference must not act in the call. */
const FOR_THE_PAGE = /^(?:route$|conference:|angular:|mediastream:|settings:media-)/;

/** The shell's end of the bridge. Messages come in on a frame's document and go out on its window. */
export function createRcMessenger(needs: Needs): RcMessenger {
  const { socket, auth, connection, storage, app, broadcasts, host, keptWork, bookmarks, logger } = needs;
  let handlers: Handler[] = [];
  let frames: HTMLIFrameElement[] = [];
  /** Whether the widgets app in a document has answered. A frame that goes on to the next page is registered again. */
  const greeted = new WeakMap<Document, boolean>();
  /** The screens that each dialog's frame has opened. The browser's history has only those of the page's frame. */
  const inDialogs = new WeakMap<HTMLIFrameElement, Steps>();
  let greeting: HTMLIFrameElement | null = null;
  const hooks = new Set<Hook>();
  let running: Hook | null = null;
  let isHandOverDue = false;

  const openFrames = () => (frames = frames.filter((frame) => frame.isConnected));
  /** Undefined once the frame shows another site, which must get no message. */
  const viewOf = (frame?: HTMLIFrameElement) => frame?.contentDocument?.defaultView;

  /** The frame opened last; when a dialog with a frame closes, the page's frame below it again. */
  const currentView = () => viewOf(openFrames().at(-1));

  function tell(frame: HTMLIFrameElement, detail: BridgeMessage) {
    const view = viewOf(frame);
    if (view) view.dispatchEvent(new CustomEvent(TO_WIDGETS, { detail }));
    else logger.error('Cannot dispatch event to iframe');
  }

  const send: Send<ToWidgets> = (eventName, ...[content]) => {
    const isMeant = (frame: HTMLIFrameElement) => !inDialogs.has(frame) || !FOR_THE_PAGE.test(eventName);
    for (const frame of greeting ? [greeting] : openFrames().filter(isMeant))
      tell(frame, { eventName, content });
  };

  function receive({ eventName, content }: BridgeMessage) {
    for (const { handle } of handlers.filter((handler) => handler.eventName === eventName)) {
      try {
        handle(content);
      } catch (error) {
        logger.error(error);
      }
    }
  }

  /** What of the server's configuration concerns the widgets app. */
  const configuration = () => {
    const { config } = storage.data;
    return {
      remoteService: config?.remote_service,
      recording: config?.recording,
      monitoring: config?.monitoring,
    };
  };

  function handOver() {
    const { serviceId, servicePassword } = connection.serviceInformation;
    isHandOverDue = !serviceId;
    if (isHandOverDue) return;
    const { credentials, selectedLanguage, theme } = storage.data;
    const user = auth.getCurrentUser();
    const data: CommunicationData = {
      host: credentials.hostname,
      token: auth.getToken(),
      socket,
      language: (auth.isLoggedIn() && user.language) || app.getLanguage(),
      serviceID: serviceId,
      serviceToken: auth.getServiceToken(),
      servicePassword,
      isAuthenticated: auth.isLoggedIn(),
      socketUser: user,
      fsInformation: storage.fsConfig,
      appName: storage.app.name,
      ...configuration(),
      theme,
      keptWork,
      bookmarks,
      ...host.handOver,
    };
    send('communication:data', data);
    send('communication:updatelanguage', { language: selectedLanguage });
  }

  function shakeHands() {
    handlers = handlers.filter(({ owner }) => owner === null);
    for (const hook of hooks) {
      running = hook;
      try {
        hook.run();
      } catch (error) {
        logger.error(error);
      }
    }
    running = null;
    handOver();
  }

  app.onEvent('fsconfig', () => send('communication:data', { fsInformation: storage.fsConfig }));
  // On a first visit a frame may be open before the configuration arrives.
  app.onEvent('config', () => send('communication:data', configuration()));
  app.onEvent('languagechange', () =>
    send('communication:updatelanguage', { language: storage.data.selectedLanguage }),
  );
  app.onEvent('theme-changed', () => send('communication:theme-changed', { theme: storage.data.theme }));
  app.onEvent('register', () => send('register'));
  app.onEvent('resume', () => send('resume'));

  broadcasts.on('AUTH:RESET', () => send('auth:reset'));
  broadcasts.on('connection:refreshedServiceInformation', (information) => {
    if (isHandOverDue) handOver();
    send('settings:service-information', information);
  });
  // A sign-in that could be checked only after the network came back finds its frame already open.
  broadcasts.on('AUTH:USER_LOGGED_IN', handOver);
  // The server renews the token whenever it confirms a sign-in, also under an open screen.
  auth.user.watch(() => {
    const token = auth.getToken();
    if (token) send('communication:data', { token });
  });

  return {
    on: (eventName, handle, options) =>
      subscription(options, () => {
        const handler: Handler = { eventName, handle, owner: running };
        handlers.push(handler);
        return () => {
          handlers = handlers.filter((other) => other !== handler);
        };
      }),
    hasListener: (eventName) => handlers.some((handler) => handler.eventName === eventName),
    send,
    currentView,
    stepBack() {
      const frame = openFrames().at(-1);
      const steps = frame && inDialogs.get(frame);
      if (!steps || steps.length < 2) return false;
      inDialogs.set(frame, steps.slice(0, -1));
      tell(frame, { eventName: 'route', content: steps.at(-2) });
      return true;
    },
    onReady(run) {
      const hook = { run };
      hooks.add(hook);
      return () => {
        hooks.delete(hook);
        handlers = handlers.filter(({ owner }) => owner !== hook);
      };
    },
    register(frame, { isInDialog } = {}) {
      if (isInDialog) inDialogs.set(frame, inDialogs.get(frame) ?? []);
      frames = [...frames.filter((known) => known !== frame), frame];
      const { contentDocument } = frame;
      if (!contentDocument) return false;
      if (!greeted.has(contentDocument)) {
        greeted.set(contentDocument, false);
        contentDocument.addEventListener(TO_SHELL, ({ detail: message }) => {
          if (message.eventName === 'communication:ready') {
            greeted.set(contentDocument, true);
            shakeHands();
          } else if (message.eventName === 'route:changed' && inDialogs.has(frame)) {
            const { steps } = follow(inDialogs.get(frame) ?? [], message.content as ScreenChange);
            inDialogs.set(frame, steps);
          } else {
            receive(message);
          }
        });
      }
      greeting = frame;
      send('communication:ready', true);
      greeting = null;
      return greeted.get(contentDocument) === true;
    },
  };
}

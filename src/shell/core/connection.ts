import type { ServiceInformationAnswer, ServiceNumber } from '../../protocol/connection.ts';
import { pause } from '../../shared/pause.ts';
import { dataOf, statusOf } from '../../shared/requests/RequestError.ts';
import { wasReloaded } from '../../shared/wasReloaded.ts';
import type { App } from './app.ts';
import type { Auth } from './auth/auth.ts';
import type { Broadcasts } from './broadcasts.ts';
import type { CallControl } from './call/callControl.ts';
import type { Toast } from './overlays/toast.ts';
import type { Logger } from './reports/logger.ts';
import type { Router } from './router/router.ts';
import type { Http } from './server/http.ts';
import type { Socket } from './server/socket.ts';
import type { PageRecords } from './start/pageRecords.ts';
import type { Storage } from './storage/storage.ts';

export interface ServiceInformation {
  serviceId: string;
  servicePassword: string;
  emailId?: string;
}

export interface Connection {
  serviceInformation: ServiceInformation;
  unregister(): void;
}

/** In ms. For so long the server lets a push message ring. */
const LONGEST_PUSH = 35_000;

interface Needs {
  socket: Socket;
  http: Http;
  auth: Pick<
    Auth,
    'getCurrentUser' | 'isLoggedIn' | 'isLoggedInAsync' | 'isAdmin' | 'logout' | 'whenSignedOut'
  >;
  storage: Pick<Storage, 'data' | 'versions'>;
  app: Pick<App, 'onEvent' | 'trigger' | 'reload' | 'state'>;
  router: Pick<Router, 'before' | 'current' | 'go'>;
  callControl: Pick<CallControl, 'getCallID' | 'ringing'>;
  broadcasts: Broadcasts;
  logger: Pick<Logger, 'custom'>;
  toast: Pick<Toast, 'show'>;
  page: Pick<PageRecords, 'callTrigger'>;
}

const REFRESH_DELAY = 2000;
const RESET_DELAY = 1000;

/** The lock that a window holds as long as it is in a call. */
export const IN_CALL = 'in-call';

/** Another window of this browser is in a call, which this page would end. False when the browser doesn't tell. */
export async function isCallElsewhere(): Promise<boolean> {
  const { held = [] } = (await navigator.locks?.query().catch(() => undefined)) ?? {};
  return held.some(({ name }) => name === IN_CALL);
}

/** Registers the socket on the server under the client's service number, and tells the app of each loss and return. */
export function createConnection(needs: Needs): Connection {
  const { socket, http, auth, storage, app, router, callControl, broadcasts, logger, toast, page } = needs;
  const serviceInformation: ServiceInformation = { serviceId: '', servicePassword: '', emailId: '' };
  const logSocket = logger.custom('socket');
  const logConnection = logger.custom('connection');
  const logApplication = logger.custom('application');
  let refreshing: Promise<void> | null = null;
  let isInterrupted = false;
  let isTooOld = false;
  let registrations = 0;
  /** The client has a service number, and keeps it until the server asks it to fetch another. */
  let keepsNumber = false;
  /**
   * After a start or a sign-in, the first registration takes over from the person's other devices. After a lost line it
   * must not.
   */
  let takeover: 'due' | 'told' | 'heard' = 'due';
  /** The account is in use on another device, and the call's page here still finishes something, such as a recording. */
  let isLeavingCall = false;

  // No page opens before it is known. Whoever reloads the page wants to go on here.
  const mustRest = wasReloaded() ? Promise.resolve(false) : isCallElsewhere();

  const isInCall = () => callControl.getCallID() !== '';

  // A running call goes on. The next page that opens asks for the update.
  router.before(
    ({ name }) =>
      !isTooOld || isInCall() || name === 'UPDATE_REQUIRED' || { name: 'UPDATE_REQUIRED', params: {} },
  );

  router.before(
    async ({ name }) =>
      !(await mustRest) ||
      name === 'OTHER_INSTANCE_LOGGED_IN' || { name: 'OTHER_INSTANCE_LOGGED_IN', params: {} },
  );

  function take({ serviceId, password, serviceToken }: Omit<ServiceInformationAnswer, 'versions'>) {
    serviceInformation.serviceId = serviceId;
    serviceInformation.servicePassword = password;
    Object.assign(storage.data, { serviceId, servicePassword: password, serviceToken });
    broadcasts.send('connection:refreshedServiceInformation', {
      serviceID: serviceId,
      servicePassword: password,
      serviceToken,
    });
  }

  function adopt({ versions, ...identity }: ServiceInformationAnswer) {
    const { release } = storage.versions.client;
    storage.versions = { client: { ...versions.client, release }, server: versions.server };
    storage.data.versions = storage.versions;
    const { serviceId } = serviceInformation;
    const isAnother = serviceId !== '' && identity.serviceId !== serviceId;
    // Some servers recognise a client by a cookie, which the phone apps can't send, and give them another number each
    // time.
    // Only the first one is registered, and can be called.
    if (isAnother && keepsNumber) return;
    keepsNumber = true;
    take(identity);
    if (isAnother && socket.connected) void register('reRegister');
  }

  async function askForServiceInformation(delay: number): Promise<void> {
    if (delay) await pause(delay);
    const ask = async () => {
      const { version } = storage.versions.client;
      const data = await http.call('GET /api/connection', { query: { version } });
      if (!data?.serviceId) throw new Error('The answer holds no service number.');
      adopt(data);
    };
    try {
      await http.insist(ask, {
        isFinal: (error) => statusOf(error) === 400 && dataOf(error) === 'UpdateRequired',
        onRetry: (error) => logConnection('could no get service information. Trying again.', error),
      });
    } catch (error) {
      logConnection('is requiring an app update.');
      isTooOld = true;
      if (!isInCall()) void router.go('UPDATE_REQUIRED');
      throw error;
    }
  }

  /** Asks for the service number. A second call while the first is under way gets the same answer. */
  function refresh(delay = REFRESH_DELAY): Promise<void> {
    refreshing ??= askForServiceInformation(delay).finally(() => {
      refreshing = null;
    });
    return refreshing;
  }
  const refreshQuietly = (delay?: number) => void refresh(delay).catch(() => {});

  /** The account is in use on another device, from which a new registration would take over. */
  const isReplaced = () =>
    isLeavingCall || (router.current.get()?.name === 'OTHER_INSTANCE_LOGGED_IN' && page.callTrigger === null);

  async function register(kind: 'register' | 'reRegister', failure?: string) {
    const isPossible = () => serviceInformation.serviceId !== '' && socket.connected;
    // Colleagues must not see a person online before their own client has loaded who they are.
    const [isResting] = await Promise.all([mustRest, auth.isLoggedInAsync()]);
    if (isResting || isReplaced()) return;
    const before = registrations;
    if (!isPossible()) await refresh().catch(() => {});
    // Another event has registered the client meanwhile. A second registration would make a new call dial twice.
    if (registrations !== before) return;
    if (!isPossible()) {
      if (failure) logSocket(failure);
      return;
    }
    serviceInformation.emailId = auth.isLoggedIn() ? auth.getCurrentUser().email : undefined;
    const { serviceId, emailId } = serviceInformation;
    // The first is always `register`: it tells the server of a new page, which it may have to bring back into a call.
    const event = `connection:${registrations++ ? kind : 'register'}Connection` as const;
    const isReturning = takeover === 'heard' && !page.callTrigger?.accepted;
    if (takeover === 'due') takeover = 'told';
    socket.emit(event, { serviceId, emailId, ...(isReturning && { isReturning }) });
  }

  socket.on('connect', () => {
    const isBack = isInterrupted;
    isInterrupted = false;
    logSocket(isBack ? 'is reconnected.' : 'is connected.');
    app.trigger(isBack ? 'reconnect' : 'connect');
    if (isBack) void register('reRegister', 'could not be registered (2).');
    else void register('register', 'could not be registered (3).');
  });

  socket.on('disconnect', (reason) => {
    logSocket('is disconnected.');
    isInterrupted = reason !== 'io client disconnect';
    app.trigger('disconnect');
    if (isInterrupted) logSocket('is trying to reconnect.');
    // After every other loss the socket library connects again by itself.
    if (reason === 'io server disconnect') {
      setTimeout(() => {
        if (!isReplaced()) socket.connect();
      }, RESET_DELAY);
    }
  });

  broadcasts.on('callControl:callEnded', () => (isLeavingCall = false));

  /** How often this client had registered when its page gave way to another device. */
  let restsSince: number | undefined;
  router.current.watch(() => {
    if (isReplaced()) {
      restsSince ??= registrations;
      return;
    }
    const isUnheard = restsSince === registrations;
    restsSince = undefined;
    if (!isUnheard) return;
    // The person goes on here by another way than a reload, such as a link, and expects to be called here.
    takeover = 'due';
    if (socket.connected) void register('reRegister');
    else socket.connect();
  });

  broadcasts.on('AUTH:USER_LOGGED_IN', () => {
    takeover = 'due';
    app.trigger('reconnect');
    void register('reRegister', 'could not be registered (1).');
  });

  // Until the server has heard of the sign-out, the number that the former person has told would open the next one's
  // camera.
  broadcasts.on('AUTH:RESET', () => void register('reRegister'));

  /** Takes over the password, which changes after each service session. Returns false when the server didn't send one. */
  function hearPassword(news?: ServiceNumber): boolean {
    const { serviceId, password } = { ...news };
    if (!password || serviceId !== serviceInformation.serviceId) return false;
    take({ serviceId, password, serviceToken: storage.data.serviceToken });
    return true;
  }

  socket.on('connection:registered', (answer) => {
    if (!answer?.serviceId || answer.serviceId !== serviceInformation.serviceId) return;
    logSocket('is registered.');
    if (takeover === 'told') takeover = 'heard';
    hearPassword(answer);
    app.trigger('register');
    refreshQuietly();
  });

  socket.on('connection:unregistered', () => logSocket('is unregistered.'));

  socket.on('connection:reset', () => {
    logConnection('reset.');
    setTimeout(() => void register('reRegister'), RESET_DELAY);
  });

  socket.on('connection:refreshServiceInformation', (news) => {
    logConnection('is refreshing service information.');
    keepsNumber = hearPassword(news);
    refreshQuietly();
  });

  for (const event of ['connection:userConnected', 'connection:userDisconnected'] as const) {
    socket.on(event, (user) => broadcasts.send(event, user));
  }

  socket.on('connection:otherInstanceLoggedIn', () => {
    logConnection('is used by another device.');
    broadcasts.send('connection:otherInstanceLoggedIn');
    const wasInCall = isInCall();
    if (wasInCall) broadcasts.send('conference:rcMessengerOtherInstanceLoggedIn');
    // The call's page opens `OTHER_INSTANCE_LOGGED_IN` itself, once it has finished a recording.
    isLeavingCall = isInCall() && router.current.get()?.name === 'conference';
    if (isLeavingCall) return;
    if (wasInCall || !auth.isAdmin()) void router.go('OTHER_INSTANCE_LOGGED_IN');
  });

  socket.on('connection:logout', (options) => {
    logConnection('is expired. Logging out.');
    // A payload that the server leaves out may arrive as null.
    void auth.logout(options ?? {});
    toast.show({ text: 'service.connection.toast.sessionExpired', type: 'warn' });
    if (options?.reload) void auth.whenSignedOut().then(app.reload);
  });

  const isAsleep = () => app.state.asleep && !app.state.inIntent;
  /** Only who is alone in a call is rung there. */
  const isRungInCall = () => isInCall() && callControl.ringing.get().phase === 'ringing';
  /** Disconnects a phone app that is asleep: only then does the server send a push message for a call, which wakes it. */
  const rest = () => {
    if (!isAsleep() || (isInCall() && !isRungInCall())) return;
    socket.disconnect();
    // Whoever doesn't answer stays in their call, which the server would end without them.
    setTimeout(() => {
      if (isInCall() && !socket.connected && !isReplaced()) socket.connect();
    }, LONGEST_PUSH);
  };
  // The hang-up must be sent before the socket closes.
  broadcasts.on('callControl:callEnded', () => void setTimeout(rest));
  callControl.ringing.watch(() => void (isRungInCall() && setTimeout(rest)));

  // An iPhone tells that a call was accepted after it has woken the app. If another device had taken over, it connects
  // now.
  broadcasts.on('callControl:callTrigger', () => {
    const wasReplaced =
      page.callTrigger?.accepted && router.current.get()?.name === 'OTHER_INSTANCE_LOGGED_IN';
    if (wasReplaced && !socket.connected && !isReplaced()) socket.connect();
  });

  // Only the phone apps send "ready", and only they are put to sleep.
  app.onEvent('ready', () => {
    app.onEvent('pause', () => {
      if (app.state.inIntent) return;
      setTimeout(() => {
        logApplication('is paused (Connection Service).');
        rest();
      });
    });
    app.onEvent('resume', () => {
      setTimeout(() => {
        logApplication('is resumed (Connection Service).');
        if (!socket.connected && !isReplaced()) socket.connect();
      });
    });
    app.onEvent('stop', () => {
      logApplication('is stopped (Connection Service).');
      socket.disconnect();
    });
  });

  // The number is what a customer opens the client for, so the first question goes out at once.
  refreshQuietly(0);

  return {
    serviceInformation,
    unregister() {
      socket.emit('connection:unregisterConnection', { serviceId: serviceInformation.serviceId });
    },
  };
}

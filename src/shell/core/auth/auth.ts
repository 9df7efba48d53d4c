import type { SsoInfo, UserRecord, ActiveProviders, Credentials } from '../../../protocol/user.ts';
import { pause } from '../../../shared/pause.ts';
import { keepTokenCookie } from '../../../shared/requests/cookies.ts';
import { RequestError, isAnswer, isRefusal } from '../../../shared/requests/RequestError.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { Router } from '../router/router.ts';
import type { Http } from '../server/http.ts';
import type { PageRecords } from '../start/pageRecords.ts';
import type { Farewell, Storage } from '../storage/storage.ts';
import { readSettings } from '../storage/storedSettings.ts';
import { SIGN_OUT_TIME, type SingleSignOn } from './singleSignOn.ts';

export interface Auth {
  login(credentials: Credentials): Promise<UserRecord>;
  getActiveSSOs(): Promise<ActiveProviders>;
  ssoLogin(name: string, type: string, closeCaption: string): Promise<UserRecord>;
  ssoLogout(type?: string, name?: string, address?: string): Promise<void>;
  /** With `stays`, the present page stays open, because another person signs in there. */
  logout(options?: { sso?: boolean; stays?: boolean }): Promise<void>;
  /**
   * Resolves when the server and the identity provider know of the latest sign-out. Until then the page must not be
   * reloaded.
   */
  whenSignedOut(): Promise<void>;
  /** Asks until the server answers; only its refusal, or a fault that stays, ends the sign-in. */
  checkLoginInformation(): Promise<'ok' | 'error' | 'notLoggedIn'>;
  /** Takes over what others have changed about the signed-in person. */
  reload(): Promise<void>;
  /** Signs in with a token that the server has given out elsewhere. */
  setAuthToken(token: string): Promise<UserRecord>;
  /** Ends a sign-in of the signed-in person, or of the `user` whom an administrator names. */
  deleteLogin(token: string, user?: string): Promise<void>;
  deleteAllLogins(): Promise<void>;
  /** The signed-in user, or `{}`; a guest who joins a call has an e-mail and a name only. */
  getCurrentUser(): Partial<UserRecord>;
  setCurrentUser(user: Partial<UserRecord>): void;
  user: Readable<Partial<UserRecord>>;
  isLoggedIn(): boolean;
  isLoggedInAsync(): Promise<boolean>;
  isAdmin(): boolean;
  hasAdminPrivileges(): boolean;
  getRole(): string | undefined;
  getToken(): string | null;
  getServiceToken(): string;
  getServiceId(): string | null;
  resetLoginInformation(): void;
  getInitials(name?: string): string;
}

interface Needs {
  http: Http;
  storage: Pick<Storage, 'data' | 'features' | 'resetPushInfo'>;
  platform: Pick<Platform, 'isPhoneApp'>;
  page: Pick<PageRecords, 'notifications'>;
  router: Pick<Router, 'go' | 'current'>;
  broadcasts: Pick<Broadcasts, 'send'>;
  logger: Pick<Logger, 'error'>;
  singleSignOn: SingleSignOn;
  /** A token from the address of the page, where nobody is signed in. It counts once the server has confirmed it. */
  offeredToken?: string;
}

/** The sign-in page waits for the providers before it shows anything to fill in. */
const PROVIDER_PATIENCE = 5000;

/** After so many errors of the server in a row, the sign-in counts as refused. */
const MOST_FAULTS = 5;

/**
 * Where the widgets app keeps the numbers and contacts that it last used, and that somebody agreed to be recorded. At a
 * sign-out that app may be closed, so the shell clears them.
 */
const WIDGETS_MEMORY = ['redux-state:remoteServiceLocal', 'redux-state:recordingAgreement'];

type CheckResult = Awaited<ReturnType<Auth['checkLoginInformation']>>;

export function createAuth(needs: Needs): Auth {
  const { http, storage, platform, page, router, broadcasts, logger, singleSignOn } = needs;
  const user = state<Partial<UserRecord>>({});
  /** Ends with the sign-in it belongs to, so that no late answer brings that one back. */
  let session = new AbortController();
  let ssoInfo: SsoInfo | undefined;
  let clearCookies = true;
  let entering: Promise<unknown> = Promise.resolve();
  let checking: Promise<CheckResult> | null = null;
  let leaving = Promise.resolve();
  let { offeredToken } = needs;

  const isLoggedIn = () => user.get().role !== undefined;
  const startPage = () => storage.features.state.default.all;
  const ownId = () => user.get()._id ?? '';

  function keepToken(token: string) {
    storage.data.token = token;
    keepTokenCookie(token);
  }

  function startSession(token: string): AbortSignal {
    session.abort();
    session = new AbortController();
    keepToken(token);
    return session.signal;
  }

  async function renewToken(signal: AbortSignal, trialToken?: string) {
    const data = await http.call('GET /auth/local/checkLogin', { signal, trialToken });
    if (typeof data?.token === 'string' && data.token) keepToken(data.token);
    else if (trialToken) throw new RequestError(401, data);
    if (data?.ssoInfo) ssoInfo = data.ssoInfo;
  }

  async function loadUser(signal: AbortSignal): Promise<UserRecord> {
    const data = await http.call('GET /api/users/me', { signal });
    if (!data?.role) throw new Error('The answer is no user.');
    const { pushInfo, ...record } = data;
    if (platform.isPhoneApp) {
      const own = pushInfo?.find(
        ({ token, pushToken }) =>
          token === storage.data.token || (pushToken && pushToken === page.notifications.pushToken),
      );
      storage.data.pushInfo = own
        ? { pushToken: own.pushToken ?? '', pushType: own.pushType ?? '', device: own.token ?? '' }
        : null;
    }
    const loaded = platform.isPhoneApp ? data : record;
    user.set(loaded);
    return loaded;
  }

  /** Signs in with a new token. It fails when the person's record can't be loaded. */
  function enter(token: string, isRenewable = false): Promise<UserRecord> {
    const signal = startSession(token);
    const entered = (async () => {
      try {
        if (isRenewable) await renewToken(signal);
        return await loadUser(signal);
      } catch (error) {
        if (!signal.aborted) startSession('');
        throw error;
      }
    })();
    entering = entered.catch(() => {});
    return entered;
  }

  /** Signs an api-user out again, because this client isn't for them, and leads an administrator to their own page. */
  function receive(role: string | undefined): boolean {
    if (role === 'api-user') {
      leaveAtOnce();
      return false;
    }
    if (role === 'admin') void router.go('ADMIN');
    return true;
  }

  async function signIn(token: string, isRenewable?: boolean): Promise<UserRecord> {
    const entered = await enter(token, isRenewable);
    // The person is signed in now, so a sign-on that they began at a provider is given up.
    storage.data.signOnBegun = undefined;
    if (receive(entered.role)) broadcasts.send('AUTH:USER_LOGGED_IN');
    return entered;
  }

  /**
   * Whether another tab has taken over from this one, and somebody has signed in there. Their sign-in must not be
   * removed.
   */
  function isSignInOfAnotherTab(): boolean {
    const { token } = readSettings(localStorage);
    const isResting = router.current.get()?.name === 'OTHER_INSTANCE_LOGGED_IN';
    return isResting && Boolean(token) && token !== storage.data.token;
  }

  async function check(): Promise<CheckResult> {
    const trialToken = offeredToken;
    offeredToken = undefined;
    if (!storage.data.token && !trialToken) return 'notLoggedIn';
    const { signal } = session;
    const wasLoggedIn = isLoggedIn();
    let faults = 0;
    // Some servers answer with an error where they should refuse a sign-in that has ended. Without an end to the tries,
    // the person could never sign in again.
    const isFinal = (error: unknown) => isRefusal(error) || (isAnswer(error) && ++faults >= MOST_FAULTS);
    const insist = (ask: () => Promise<unknown>) =>
      http.insist(ask, { signal, isFinal, onRetry: logger.error });
    try {
      await insist(() => renewToken(signal, trialToken));
      await insist(() => loadUser(signal));
    } catch (error) {
      if (signal.aborted) return isLoggedIn() ? 'ok' : 'notLoggedIn';
      logger.error(error);
      if (isSignInOfAnotherTab()) return 'notLoggedIn';
      broadcasts.send('AUTH:SIGNING_OUT');
      resetLoginInformation();
      void router.go('login');
      return 'error';
    }
    if (!wasLoggedIn) broadcasts.send('AUTH:USER_LOGGED_IN');
    return 'ok';
  }

  function checkLoginInformation(): Promise<CheckResult> {
    checking ??= check().finally(() => {
      checking = null;
    });
    if (!isLoggedIn()) entering = checking;
    return checking;
  }

  const ownFarewell = (): Farewell => {
    const { credentials, pushInfo, token } = storage.data;
    const body = { email: user.get().email, ...(pushInfo && { pushInfo }) };
    return { hostname: credentials.hostname, token: token ?? '', body };
  };

  /**
   * Tells the server of the sign-out, or calls would go on ringing here. Without a line it's told later, if need be by
   * the next start.
   */
  function sayGoodbye(farewell = ownFarewell()) {
    const others = () => (storage.data.farewells ?? []).filter(({ token }) => token !== farewell.token);
    storage.data.farewells = [...others(), farewell];
    const { hostname, token, body } = farewell;
    const options = { body, keepalive: true, mayBePage: true, trialToken: token };
    // Another server must not get the token.
    const isSameServer = () => storage.data.credentials?.hostname === hostname;
    const tell = async () => isSameServer() && http.call('POST /auth/local/logout', options);
    const forget = () => {
      storage.data.farewells = others();
    };
    const told = tell();
    told
      .catch(() => http.insist(tell, { isFinal: isAnswer }))
      .catch(logger.error)
      .finally(forget);
    return told;
  }
  for (const unheard of storage.data.farewells ?? []) sayGoodbye(unheard).catch(() => {});

  function resetLoginInformation() {
    startSession('');
    storage.data.features = null;
    ssoInfo = undefined;
    user.set({});
    storage.data.previouslyUsedServiceIds = [];
    for (const key of WIDGETS_MEMORY) localStorage.removeItem(key);
    broadcasts.send('AUTH:RESET');
    storage.resetPushInfo();
  }

  /** The server is told while the token and its address are still known. */
  function leaveAtOnce() {
    if (storage.data.token) sayGoodbye().catch(logger.error);
    resetLoginInformation();
  }

  async function ssoLogout(type?: string, name?: string, address?: string) {
    if (address ? type || name : !type || !name) {
      throw new Error('A sign-out needs either the provider or its address.');
    }
    singleSignOn.signOut(address ?? `${providerPath(type, name)}/logout/idp`);
  }

  async function leaveProvider(...target: Parameters<Auth['ssoLogout']>) {
    await ssoLogout(...target);
    await pause(SIGN_OUT_TIME);
  }

  return {
    async login(credentials) {
      let token: string;
      try {
        token = (await http.call('POST /auth/local', { body: credentials })).token;
      } catch (error) {
        if (error instanceof RequestError && error.status) startSession('');
        throw error;
      }
      return signIn(token);
    },

    async getActiveSSOs() {
      const data = await http.call('GET /api/sso/active', { timeout: PROVIDER_PATIENCE });
      clearCookies = data?.cordovaPrompt !== false;
      return data;
    },

    async ssoLogin(name, type, closeCaption) {
      const path = `${providerPath(type, name)}/login`;
      return signIn(await singleSignOn.signIn(path, { clearCookies, closeCaption }), true);
    },

    ssoLogout,

    async logout({ sso = false, stays = false } = {}) {
      const provider = sso ? undefined : ssoInfo;
      broadcasts.send('AUTH:SIGNING_OUT');
      const farewell = sayGoodbye();
      resetLoginInformation();
      const left = stays || router.go(startPage());
      const offerSignIn = async () => {
        await left;
        // If the person has signed in again or opened another page meanwhile, the sign-in page would disturb them.
        if (!isLoggedIn() && router.current.get()?.name === startPage()) await router.go('login');
      };
      leaving = farewell.then(
        async () => {
          if (provider?.type && provider.name) await leaveProvider(provider.type, provider.name);
        },
        async (error) => {
          logger.error(error);
          void offerSignIn();
          if (provider?.logoutURL) await leaveProvider(undefined, undefined, provider.logoutURL);
        },
      );
    },

    whenSignedOut: () => leaving,
    checkLoginInformation,

    async reload() {
      const { signal } = session;
      if (isLoggedIn()) await http.insist(() => loadUser(signal), { signal, isDispensable: true });
    },

    setAuthToken: (token) => signIn(token, true),

    async deleteLogin(token, user = ownId()) {
      if (!token) throw new Error('token not provided');
      await http.call('DELETE /api/users/:id/logins/', { id: user, body: { token } });
    },

    async deleteAllLogins() {
      await http.call('DELETE /api/users/:id/logins', { id: ownId() });
      const provider = ssoInfo;
      ssoInfo = undefined;
      if (provider?.type && provider.name) await leaveProvider(provider.type, provider.name);
    },

    getCurrentUser: user.get,
    setCurrentUser: user.set,
    user,
    isLoggedIn,
    async isLoggedInAsync() {
      await entering;
      return isLoggedIn();
    },
    isAdmin: () => user.get().role === 'admin',
    hasAdminPrivileges: () => user.get().role === 'admin' || user.get().hasAdminPrivileges === true,
    getRole: () => user.get().role,
    getToken: () => storage.data.token,
    getServiceToken: () => storage.data.serviceToken,
    getServiceId: () => storage.data.serviceId,
    resetLoginInformation: leaveAtOnce,
    getInitials: (name) => initialsOf(name ?? user.get().name ?? ''),
  };
}

const providerPath = (type = '', name = '') =>
  `/auth/${encodeURIComponent(type)}/${encodeURIComponent(name)}`;

export function initialsOf(name: string): string {
  const words = name.replace(/[^\p{L}\p{N}\s]/gu, '').split(/\s/);
  const first = words[0] ?? '';
  const last = words.length > 1 ? (words.at(-1) ?? '') : '';
  // `[0]` of a text would cut some letters in half.
  const [one = '', two = ''] = first && last ? [[...first][0], [...last][0]] : [...first, ...last];
  return (one + two).toUpperCase();
}

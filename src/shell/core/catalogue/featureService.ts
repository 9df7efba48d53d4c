import type { ComponentType } from 'react';

import type { App } from '../app.ts';
import type { Auth } from '../auth/auth.ts';
import type { RcMessenger } from '../bridge/rcMessenger.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Host } from '../host/host.ts';
import { isSmallScreen } from '../isSmallScreen.ts';
import type { DialogProps, Dialogs } from '../overlays/dialogs.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { RouteParams, Router, Transition } from '../router/router.ts';
import type { Http } from '../server/http.ts';
import type { Socket } from '../server/socket.ts';
import type { ShellBookmarks } from '../storage/bookmarks.ts';
import type { Storage } from '../storage/storage.ts';
import { ownLanguage } from '../texts/ownLanguage.ts';
import { buildCatalogue } from './catalogue.ts';
import { isAccessable, type Feature, type FeatureRecord, type InterceptorTools } from './feature.ts';
import { createFeatureLists } from './featureLists.ts';
import { createHistory, type Visit } from './history.ts';
import { createOrientationLock } from './orientation.ts';
import { createTurnedAway, RETURN_TIME } from './turnedAway.ts';

/** The dialogs that features open, by feature id. Anybody may open one by its id, so it must do without locals. */
export type FeatureDialogs = Record<string, ComponentType<DialogProps>>;

export interface Features {
  get(options?: { force?: boolean }): Promise<unknown>;
  getFeature(id: string): Partial<FeatureRecord> & Pick<FeatureRecord, 'isAccessable'>;
  getFeatures(ids: string[]): (Partial<FeatureRecord> & Pick<FeatureRecord, 'isAccessable'>)[];
  prepareEnabled(): Promise<void>;
  previous(params?: RouteParams): void;
  hasPrevious(): boolean;
  getPrevious(): Visit;
  getCurrent(): Visit;
  broadcastFeatures(): void;
  /** Opens the feature's page or dialog; false when it isn't accessible. */
  open(id: string, params?: RouteParams, asDialog?: boolean): boolean;
  /** Tells a person who came by a link why its page did not open. */
  explainClosed(id: string): void;
  isActive(id: string): boolean;
  isEnabled(id: string): boolean;
  hasEnabled(id: string, team: string): Promise<void>;
  /** The features that a team could have; with an empty id, a new one. */
  fetchOptional(team: string): Promise<Record<string, Feature>>;
  /** Stores a feature's record; resolves with the server's answer. */
  upsert(record: Record<string, unknown>): Promise<unknown>;
  /** The page that `start` is going to open. */
  getStartPage(): string;
  start(): void;
  setFeatureMode(mode: string): void;
  getFeatureMode(): string;
  broadcastFeatureClose(name: string): void;
}

interface Needs {
  app: Pick<App, 'onEvent' | 'setLanguage'>;
  auth: Pick<
    Auth,
    'getCurrentUser' | 'getRole' | 'getToken' | 'hasAdminPrivileges' | 'isAdmin' | 'isLoggedIn' | 'reload'
  >;
  bookmarks: Pick<ShellBookmarks, 'forget'>;
  broadcasts: Broadcasts;
  callControl: Pick<CallControl, 'getCallID' | 'getRole'>;
  dialogs: Pick<Dialogs, 'show'>;
  featureDialogs: FeatureDialogs;
  host: Pick<Host, 'orientation'>;
  http: Http;
  logger: Pick<Logger, 'dev' | 'error'>;
  platform: Platform;
  rcDialog: InterceptorTools['rcDialog'];
  rcMessenger: Pick<RcMessenger, 'onReady' | 'send'>;
  router: Pick<Router, 'after' | 'before' | 'current' | 'go' | 'has' | 'settled'>;
  socket: Pick<Socket, 'on'>;
  storage: Storage;
  toast: Pick<Toast, 'current' | 'show'>;
}

/** Pages that say why the client cannot go on; nothing keeps anybody from them. */
const ALWAYS_OPEN = ['PERMISSIONS_NOT_GRANTED', 'BROWSER_NOT_SUPPORTED', 'OTHER_INSTANCE_LOGGED_IN', 'ERROR'];

/** Pages on which a person signs in, before they come to the page that they wanted. */
const SIGNING_IN = ['LOGIN', 'RESET_PASSWORD', 'QR_CODE_SCANNER'];

const NOT_AVAILABLE = 'training.editor.snackbar.pdfdownloaderror';

const MODES = ['interactive', 'spectator'];

export function createFeatures(needs: Needs): Features {
  const { app, auth, bookmarks, broadcasts, callControl, dialogs, featureDialogs, http, logger } = needs;
  const { platform, rcDialog, rcMessenger, router, socket, storage, toast } = needs;
  const defaultId = storage.features.state.default.all || 'DASHBOARD';
  const currentPage = () => router.current.get()?.name;
  let startTarget: Transition | null = null;
  /** The page that was wanted when the start asked for a sign-in instead. */
  let interrupted: (Visit & { feature: string }) | null = null;
  const turnedAway = createTurnedAway();
  /**
   * The page whose opening `hold` delays until the start is over. In the apps most go on as soon as the host is ready.
   */
  let held: Transition | null = null;
  let latestPerson = '';
  let mode = 'interactive';

  const stateOf = ({ id, state }: Pick<Feature, 'id' | 'state'>) => {
    const name = state?.name ?? id;
    return [name.toUpperCase(), name.toLowerCase()].find(router.has);
  };
  const hasPage = (feature: Feature) => feature.state?.isEnabled === true && stateOf(feature) !== undefined;
  const dialogOf = ({ id, dialog }: Feature) => (dialog?.isEnabled ? featureDialogs[id] : undefined);

  const catalogue = buildCatalogue(storage.app.features.custom);
  const lists = createFeatureLists({
    ...needs,
    catalogue,
    isAccessable: (feature) =>
      feature.isEnabled === true &&
      isAccessable(feature, {
        isLoggedIn: auth.isLoggedIn(),
        hasToken: Boolean(auth.getToken()),
        role: auth.getRole(),
        hasAdminPrivileges: auth.hasAdminPrivileges(),
        page: currentPage(),
        platform,
        callRole: callControl.getRole(),
      }),
  });
  // The page of a call that was left doesn't open again: nothing leads back there.
  const isReturnable = (id: string) => id !== 'CONFERENCE' && lists.find(id)?.state?.isEnabled === true;
  const history = createHistory(isReturnable);
  const followOrientation = createOrientationLock({
    ...needs,
    portrait: storage.features.orientationLock,
  });

  function visit(id: string, params: RouteParams) {
    followOrientation(id.toUpperCase());
    return history.record(id, params);
  }

  function showDialog(feature: Feature, params: RouteParams) {
    const component = dialogOf(feature);
    if (!component) return false;
    const { id, dialog } = feature;
    const before = history.previous();
    const opened = visit(id, params);
    const goBack = () => {
      const page = router.current.get();
      if (!page || history.current() !== opened) return;
      visit(page.name, page.params);
      if (!hasPage(feature)) history.leadBackTo(before);
    };
    const options = {
      fullscreen: dialog?.fullscreen === true || isSmallScreen(),
      multiple: dialog?.multiple !== false,
      escapeToClose: dialog?.escapeToClose !== false,
    };
    dialogs
      .show(component, params, options)
      .then(
        (result) => broadcasts.send(`${id}:DIALOG:SUCCESS`, result),
        (reason) => broadcasts.send(`${id}:DIALOG:REJECT`, reason),
      )
      .finally(() => {
        bookmarks.forget(id);
        goBack();
      });
    return true;
  }

  function open(id: string, given?: RouteParams, asDialog = false): boolean {
    const feature = lists.find(id);
    if (!feature?.isAccessable()) return false;
    const params = given ?? feature.params ?? {};
    bookmarks.forget(feature.id);
    try {
      if (feature.interceptor?.({ broadcasts, callControl, rcDialog }) === false) return false;
    } catch (error) {
      logger.error(error);
      return false;
    }
    if (asDialog && dialogOf(feature)) return showDialog(feature, params);
    const state = stateOf(feature);
    // Leaving the conference page would end the call.
    if (hasPage(feature) && state && currentPage()?.toLowerCase() !== 'conference') {
      // The group call is begun on the page of the contacts.
      bookmarks.forget(state.toUpperCase());
      void router.go(state, params);
      broadcasts.send('feature:pageOpened');
      return true;
    }
    return showDialog(feature, params);
  }

  const getPrevious = () => {
    const isSigningIn = SIGNING_IN.includes(currentPage()?.toUpperCase() ?? '');
    return interrupted ?? (isSigningIn ? turnedAway.get() : null) ?? history.previous();
  };
  const hasPrevious = () => {
    const { feature } = getPrevious();
    return feature !== null && feature !== history.current().feature && currentPage() !== defaultId;
  };

  /** Before the client is ready, a move is only remembered; `start` opens the last one. */
  function hold(target: Transition): Promise<true> {
    const isFresh = (time = 0) => Date.now() - time < RETURN_TIME;
    const { data } = storage;
    if (!isFresh(data.loggedViaSSO)) storage.remove('loggedViaSSO');
    if (!isFresh(data.previousFeature?.time)) storage.remove('previousFeature');
    const { loggedViaSSO, previousFeature } = data;
    const wanted = startTarget ?? router.current.get();
    if (target.name === 'login' && wanted && wanted.name !== 'login') {
      interrupted = { feature: wanted.name.toUpperCase(), params: wanted.params, url: location.pathname };
      // A single sign-on leaves this page.
      storage.set('previousFeature', { ...interrupted, time: Date.now() });
    }
    startTarget =
      loggedViaSSO && previousFeature?.feature && target.name !== 'conference'
        ? { name: previousFeature.feature, params: previousFeature.params }
        : target;
    const isForAdministrators = catalogue.get(target.name.toUpperCase())?.hasToBeRole?.includes('admin');
    held = target;
    return new Promise((resolve) => {
      // The administration refuses a person who isn't loaded yet, and nothing would lead back to it: `start` opens it
      // later.
      if (isForAdministrators && auth.getToken() && !auth.isLoggedIn()) return;
      app.onEvent('ready', () => {
        if (held === target) held = null;
        resolve(true);
      });
    });
  }

  const awaitsSignIn = (id: string) => !auth.isLoggedIn() && catalogue.get(id)?.hasToBeAuthenticated === true;

  function explainClosed(id: string) {
    // Old links to a call or a sign-in need no explanation, and a warning that shows already says more.
    if ([...SIGNING_IN, 'CONFERENCE'].includes(id) || toast.current.get()?.type === 'warn') return;
    toast.show({ text: awaitsSignIn(id) ? 'general.label.signInFirst' : NOT_AVAILABLE, type: 'warn' });
  }

  function keepForSignIn({ name, params }: Transition) {
    const feature = name.toUpperCase();
    if (awaitsSignIn(feature)) turnedAway.keep({ feature, params, url: location.pathname });
  }

  router.before((target) => {
    const id = target.name.toUpperCase();
    if (ALWAYS_OPEN.includes(id)) return true;
    if (!storage.states.appReady) return hold(target);
    const feature = lists.find(id);
    if (id === defaultId || (feature?.state?.isEnabled && feature.isAccessable())) {
      logger.dev(`Feature-Service: Transitioning to ${target.name}`);
      return true;
    }
    logger.error(`Feature-Service: Module ${id} does not exist or is not enabled.`);
    if (id === 'RESET_PASSWORD' && target.params.token)
      toast.show({ text: 'views.reset_password.label.signedIn', type: 'warn' });
    // Without another page before it, the person came by a link, and reads why the start page opens.
    else if ([undefined, target.name].includes(currentPage())) explainClosed(id);
    keepForSignIn(target);
    return { name: defaultId, params: {} };
  });

  router.after(({ name, params }) => {
    const id = name.toUpperCase();
    visit(id, params);
    if (!SIGNING_IN.includes(id)) {
      interrupted = null;
      if (id !== defaultId) turnedAway.forget();
      // In the apps a page opens before it is known who is here, and may send a guest away by itself.
      if (!storage.states.appReady) keepForSignIn({ name, params });
      // A user who signs in after a guest goes on with the guest's page.
      if (!auth.isLoggedIn()) latestPerson = '';
    }
    // The end of the start must not replace this page by the one that was wanted.
    if (id === 'OTHER_INSTANCE_LOGGED_IN') startTarget = null;
    if (ALWAYS_OPEN.includes(id) || startTarget?.name.toUpperCase() !== id) return;
    startTarget = null;
    if (!interrupted) storage.remove('previousFeature');
    storage.remove('loggedViaSSO');
  });

  const refresh = (reason: string) => {
    logger.dev(`Feature-Service: ${reason}`);
    void lists.refresh();
  };
  // Pages can't open without the list of features, so it is asked for before the server has registered this client.
  app.onEvent('connect', () => {
    if ((lists.isStored() && storage.states.appReady) || auth.isAdmin()) {
      refresh('Requesting features from server, overwriting locally saved ones.');
    }
  });
  app.onEvent('reconnect', () => refresh('Reconnected. Requesting features from server.'));
  broadcasts.on('AUTH:RESET', () => refresh('Logged out. Requesting features from server.'));
  broadcasts.on('AUTH:USER_LOGGED_IN', () => {
    const { _id = '' } = auth.getCurrentUser();
    // Another person has signed in: Back must not lead to the former one's pages.
    if (latestPerson && latestPerson !== _id) history.leadBackTo();
    latestPerson = _id;
  });
  socket.on('features:updated', (update) => {
    if (!update?.team || !update.features || update.team !== auth.getCurrentUser().team) return;
    logger.dev('Feature-Service: Features were updated from server, rebuilding the list.');
    lists.take(update.features);
  });
  const followAccount = () => {
    const { language, team } = auth.getCurrentUser();
    const follow = () => {
      const user = auth.getCurrentUser();
      if (user.team !== team) refresh('Moved to another team. Requesting its features.');
      if (!auth.isLoggedIn()) return;
      if (user.language !== language) app.setLanguage(ownLanguage(needs));
      // An embedded screen offers what this person's role and teams allow.
      rcMessenger.send('communication:updateuser', { user });
    };
    auth.reload().then(follow, logger.error);
  };
  socket.on('account:updated', followAccount);
  // A phone that sleeps has no line, and hears of no change.
  app.onEvent('resume', () => {
    refresh('Awake again. Requesting features from server.');
    followAccount();
  });
  rcMessenger.onReady(lists.announce);

  const getStartPage = () => stateOf({ id: startTarget?.name ?? defaultId, state: null }) ?? defaultId;
  const getFeature: Features['getFeature'] = (id) => lists.find(id) ?? { isAccessable: () => false };

  return {
    async get({ force = false } = {}) {
      return force || !Object.keys(lists.get().enabled).length ? lists.refresh() : lists.get();
    },
    getFeature,
    getFeatures: (ids) => ids.map(getFeature),
    async prepareEnabled() {
      lists.prepareEnabled();
    },
    previous(params) {
      const wanted = getPrevious();
      const wasTurnedAway = wanted === turnedAway.get();
      const { feature, params: former } = wanted;
      const isBack =
        hasPrevious() && !auth.isAdmin() && feature !== null && open(feature, { ...former, ...params });
      // It was this person's wish, and not that of the next one who signs in.
      if (auth.isLoggedIn()) turnedAway.forget();
      if (isBack) return;
      if (wasTurnedAway && auth.isLoggedIn() && !auth.isAdmin())
        toast.show({ text: NOT_AVAILABLE, type: 'warn' });
      open(defaultId);
    },
    hasPrevious,
    getPrevious,
    getCurrent: history.current,
    broadcastFeatures: lists.announce,
    open,
    explainClosed,
    isActive: (id) => history.current().feature === id.toUpperCase(),
    isEnabled(id) {
      const { enabled, optional } = lists.get();
      return id in enabled || optional[id]?.isEnabled === true;
    },
    async hasEnabled(id, team) {
      if (!id || !team) throw new Error('A feature and a team are needed.');
      await http.call('GET /api/features/enabled/:feature/:team', { feature: id.toLowerCase(), team });
    },
    fetchOptional: lists.fetchOptional,
    upsert: (body) => http.call('PUT /api/features/', { body }),
    getStartPage,
    async start() {
      if (auth.isLoggedIn()) turnedAway.forget();
      // A phone that was woken for a call may be opening the call's page just now.
      const letOthersArrive = async () => {
        if (!held) await router.settled();
      };
      await letOthersArrive();
      // In the apps the first page has opened before the person was known. Now it is checked whether they may see it.
      const shown = router.current.get();
      const target = (startTarget ??= shown);
      if (!target) return;
      const state = getStartPage();
      // Only the server can tell whether the team has a page that the stored list doesn't name.
      if (!ALWAYS_OPEN.includes(state) && !lists.find(state)) await lists.whenAnswered();
      await letOthersArrive();
      if (router.current.get() !== shown) return;
      await router.go(state, target.params, { replace: true });
      await router.settled();
      // A route may refuse, as the call's page does after a reload. Then the start page opens, or the window would stay
      // empty.
      if (!router.current.get()) await router.go(defaultId);
    },
    setFeatureMode(next) {
      if (MODES.includes(next)) mode = next;
    },
    getFeatureMode: () => mode,
    broadcastFeatureClose: (feature) => rcMessenger.send('conference:feature-close', { feature }),
  };
}

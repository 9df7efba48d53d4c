import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Features } from '../catalogue/featureService.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { RouteParams, Router } from '../router/router.ts';
import type { PageRecords } from '../start/pageRecords.ts';
import type { Storage } from '../storage/storage.ts';
import { readLaunchLink, type LaunchParams } from './launchLink.ts';

declare global {
  interface DocumentEventMap {
    launchurlEvent: CustomEvent<{ launchurl?: string }>;
  }
}

export interface IntentState {
  state: string | null;
  params: LaunchParams;
}

/** Remembers the link that opened the client. */
export interface Intent {
  getIntentState(): IntentState;
  resetIntentState(): void;
  /** Opens this page in the installed app. */
  getIntentUrl(): string;
}

interface Needs {
  broadcasts: Pick<Broadcasts, 'send'>;
  callControl: Pick<CallControl, 'getCallID'>;
  feature: Pick<Features, 'explainClosed'>;
  logger: Pick<Logger, 'dev' | 'error'>;
  page: Pick<PageRecords, 'launchurl'>;
  platform: Pick<Platform, 'isPhoneApp' | 'desktopApp'>;
  router: Pick<Router, 'current' | 'go' | 'has'>;
  storage: Pick<Storage, 'app' | 'features'>;
  toast: Pick<Toast, 'show'>;
}

const nothing = (): IntentState => ({
  state: null,
  params: { serviceId: null, password: null, joinID: null, refdata: null, searchParams: null },
});

/** Hosts differ in how they read the app's own links. Only the first part is told, for a password may follow. */
function formOf({ protocol, host, pathname }: URL): string {
  const form = host ? 'does start with single slash' : '(without host) does start with doubleslash';
  const key = host || pathname.split('/').find(Boolean);
  return `Intent Service (Mobile): Intent pathname ${form} - url: ${protocol}//${key ?? ''}`;
}

/** Opens what a link names that started the client or came while it runs, and remembers it for the call. */
export function createIntent(needs: Needs): Intent {
  const { broadcasts, callControl, feature, logger, page, platform, router, storage, toast } = needs;
  const { scheme } = storage.app;
  const home = storage.features.state.default.all;
  let intent = nothing();

  const read = (link: string) => {
    try {
      if (link.startsWith(`${scheme}:`)) logger.dev(formOf(new URL(link)));
      return readLaunchLink(link, scheme);
    } catch (error) {
      logger.error('Intent Service: ', error);
      return null;
    }
  };

  function open(link: string, source: 'Web' | 'Event' | 'Url') {
    // The link itself isn't logged: it may hold a password.
    logger.dev('Intent Service: Initialized.', source);
    const target = read(link);
    // Any other address names a page, which the router opens by itself.
    if (!target && source === 'Web') return;
    intent = nothing();
    const follow = async (name: string, params?: RouteParams) => {
      broadcasts.send('feature:pageOpened');
      const isOpen = await router.go(name, params);
      const isTurnedAway = isOpen && name !== home && router.current.get()?.name === home;
      if (isTurnedAway && source === 'Event') feature.explainClosed(name.toUpperCase());
    };
    // The router must have started.
    const go = (name: string, params?: RouteParams) => setTimeout(() => void follow(name, params));
    if (!target || !router.has(target.state)) return go(home);

    const { state, params, refdata } = target;
    intent = { state, params: { ...intent.params, ...params } };
    if (state === 'JOIN' && !params.joinID) {
      logger.error('Intent Service: joinID is empty or no valid UUID: ', link);
    }
    if (refdata && params.refdata === undefined) logger.error('Intent Service: Invalid referral data.');
    const { refdata: _parsed, searchParams, ...own } = params;
    const { role, view } = searchParams ?? {};
    const isJoining = state === 'JOIN' || state === 'SCHEDULING_JOIN';
    go(state, {
      ...own,
      ...(state === 'PROVIDE_SERVICE' && refdata && { refdata }),
      ...(isJoining && typeof role === 'string' && { role }),
      ...(state === 'ADMIN' && typeof view === 'string' && { view }),
    });
  }

  const { pathname, search, href } = location;
  const path = pathname === '/browser-not-supported' ? '' : pathname.replace(/^\/+/, '');
  if (!platform.isPhoneApp && !platform.desktopApp) open(href, 'Web');

  document.addEventListener('launchurlEvent', (event) => {
    const { launchurl } = event.detail;
    if (!launchurl) return;
    const callID = callControl.getCallID();
    if (callID === '') return open(launchurl, 'Event');
    // The link leads into the running call, for example from its mail, and so the person is there already.
    if (launchurl.includes(callID)) return;
    // A link to another page must not end the running call. The message stands above, because the call's buttons are
    // below.
    const position = { vertical: 'top', horizontal: 'center' } as const;
    toast.show({ text: 'general.error.alreadyInAConference', type: 'info', position });
  });
  if (page.launchurl) open(page.launchurl, 'Url');

  return {
    getIntentState: () => intent,
    resetIntentState() {
      intent = nothing();
    },
    getIntentUrl: () => `${scheme}://${path}${search}`,
  };
}

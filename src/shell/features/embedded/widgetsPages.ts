import type { FullscreenRequest } from '../../../protocol/bridge.ts';
import type { ToShell } from '../../../protocol/contract.ts';
import { fillPath } from '../../../shared/patterns/pathPattern.ts';
import { openCadViewer } from '../../components/embedding/openCadViewer.ts';
import type { RouteParams } from '../../core/router/router.ts';
import type { Shell } from '../../core/shell.ts';

const setFullscreen =
  (feature: string) =>
  ({ broadcasts }: Shell) =>
  (content?: FullscreenRequest) => {
    broadcasts.send('react:feature:set-fullscreen', { feature, enabled: content?.enabled === true });
  };

type Answers<Names extends keyof ToShell> = {
  [Name in Names]: (shell: Shell) => (content: ToShell[Name]) => void;
};

/** What a screen of the widgets app may ask of the page around it. */
const answers = {
  'instructions:set-fullscreen': setFullscreen('INSTRUCTIONS'),
  'training:set-fullscreen': setFullscreen('TRAINING'),
  'products:open-cad-viewer': openCadViewer,
  'remote-service:redirect-to-qr-scanner': (shell) => () => {
    void shell.router.go('QR_CODE_SCANNER');
  },
  'redirect-to-login': (shell) => () => {
    shell.feature.open('LOGIN');
  },
  'settings:refreshDevices': (shell) => async () => {
    shell.rcMessenger.send('settings:media-constraints', await shell.deviceSettings.refresh());
  },
  'settings:saveDevices': (shell) => shell.deviceSettings.save,
  'conference:join-call': (shell) => (call) => {
    const { callID, user, activeCall } = call;
    // The guest's name goes with every message of this call.
    if (!shell.auth.isLoggedIn()) shell.auth.setCurrentUser({ email: user.id, name: user.name });
    shell.callControl.setRole('receiver');
    shell.callControl.joinCall({ ...activeCall, callID, id: user.id ?? user.email, name: user.name });
  },
} satisfies Partial<Answers<keyof ToShell>>;

type Answer = keyof typeof answers;

interface WidgetsPageRecord {
  /** The widgets app's own route. */
  route(params: RouteParams): string;
  answers: Answer[];
  /** Waits to be let into a call: who leaves before withdraws the request, who signs in comes back. */
  isJoin?: boolean;
}

const devicesAndCall: Answer[] = ['settings:refreshDevices', 'settings:saveDevices', 'conference:join-call'];
const service: Answer[] = ['remote-service:redirect-to-qr-scanner', 'conference:join-call'];

const joinPage: WidgetsPageRecord = {
  route: (params) => fillPath('/join/:joinID*', params),
  answers: ['redirect-to-login', ...devicesAndCall],
  isJoin: true,
};

/** The pages that hold nothing but a screen of the widgets app, by state name. */
export const widgetsPages: Record<string, WidgetsPageRecord> = {
  GET_SERVICE: {
    route: () => '/get-service',
    answers: service,
  },
  PROVIDE_SERVICE: {
    route: ({ serviceId, password, refdata }) =>
      fillPath('/provide/:serviceId?/:password?', serviceId && password ? { serviceId, password } : {}) +
      (refdata ? `?refdata=${encodeURIComponent(String(refdata))}` : ''),
    answers: service,
  },
  JOIN: joinPage,
  SCHEDULING_JOIN: joinPage,
  SCHEDULING: { route: () => '/scheduling', answers: devicesAndCall },
  INSTRUCTIONS: { route: () => '/instructions', answers: ['instructions:set-fullscreen'] },
  TRAINING: { route: () => '/training', answers: ['training:set-fullscreen'] },
  PRODUCTS: { route: () => '/products', answers: ['products:open-cad-viewer'] },
};

/** Listens to the screen for one page; `enter` tells whether a call can be entered now. */
export function answerWidgets(
  shell: Shell,
  { answers: names }: WidgetsPageRecord,
  enter: () => Promise<boolean>,
): void {
  function listen<Name extends Answer>(name: Name, table: Answers<Answer>) {
    const answer = table[name](shell);
    shell.rcMessenger.on(name, async (content) => {
      if (name !== 'conference:join-call' || (await enter())) answer(content);
    });
  }
  for (const name of names) listen(name, answers);
}

/** Takes back a request to join that nobody has answered yet. */
export function cancelJoin(
  { callControl, socket }: Pick<Shell, 'callControl' | 'socket'>,
  joinID: unknown,
): void {
  const [callID] = String(joinID ?? '').split('/');
  if (!callID) return;
  socket.emit('conference:action-request', {
    callID,
    from: callControl.getCurrentUserOrId(),
    action: { name: 'join_cancel', params: {}, destination: 'me', timestamp: new Date().toISOString() },
  });
}

/** A guest who signs in at another site finds back to the call. */
export function rememberJoin({ auth, feature, storage }: Pick<Shell, 'auth' | 'feature' | 'storage'>): void {
  if (auth.isLoggedIn()) return;
  const { feature: id, params, url } = feature.getCurrent();
  if (id) storage.set('previousFeature', { feature: id, params, url, time: Date.now() });
}

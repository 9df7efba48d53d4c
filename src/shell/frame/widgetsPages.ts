import type { JoinCallMessage } from '../../protocol/bridge.ts';
import { fillPath } from '../../shared/pathPattern.ts';
import type { RouteParams, Shell } from '../core/services.ts';

/** What a screen of the widgets app may ask of the page around it. */
const answers = {
  'update-app-state-intent': (shell: Shell) => (content?: { inIntent?: boolean }) => {
    shell.app.state.inIntent = Boolean(content?.inIntent);
  },
  'redirect-to-login': (shell: Shell) => () => {
    shell.feature.open('LOGIN');
  },
  'settings:refreshDevices': (shell: Shell) => async () => {
    shell.rcMessenger.send('settings:media-constraints', await shell.deviceSettings.refresh());
  },
  'settings:saveDevices': (shell: Shell) => shell.deviceSettings.save,
  'conference:join-call': (shell: Shell) => (call: JoinCallMessage & { user: { email?: string } }) => {
    const { callID, user, activeCall } = call;
    // The guest's name goes with every message of this call.
    if (!shell.auth.isLoggedIn()) shell.auth.setCurrentUser({ email: user.id, name: user.name });
    shell.callControl.setRole('receiver');
    shell.callControl.joinCall({ ...activeCall, callID, id: user.id ?? user.email, name: user.name });
  },
};

type Answer = keyof typeof answers;

interface WidgetsPageRecord {
  /** The widgets app's own route. */
  route(params: RouteParams): string;
  answers: Answer[];
  /** The person left without entering the call: their request to join is withdrawn. */
  cancelsJoin?: boolean;
}

const joinPage: WidgetsPageRecord = {
  route: (params) => fillPath('/join/:joinID*', params),
  answers: ['redirect-to-login', 'settings:refreshDevices', 'settings:saveDevices', 'conference:join-call'],
  cancelsJoin: true,
};

/** The pages that hold nothing but a screen of the widgets app, by state name. */
export const widgetsPages: Record<string, WidgetsPageRecord> = {
  GET_SERVICE: {
    route: () => '/get-service',
    answers: ['update-app-state-intent', 'conference:join-call'],
  },
  PROVIDE_SERVICE: {
    route: ({ serviceId, password, refdata }) =>
      fillPath('/provide/:serviceId?/:password?', serviceId && password ? { serviceId, password } : {}) +
      (refdata ? `?refdata=${encodeURIComponent(String(refdata))}` : ''),
    answers: ['update-app-state-intent', 'conference:join-call'],
  },
  JOIN: joinPage,
  SCHEDULING_JOIN: joinPage,
};

/** Listens to the screen for one page; `onJoin` hears that a call was entered. */
export function answerWidgets(shell: Shell, { answers: names }: WidgetsPageRecord, onJoin: () => void): void {
  for (const name of names) {
    const answer: (content: any) => unknown = answers[name](shell);
    shell.rcMessenger.on(name, (content) => {
      if (name === 'conference:join-call') onJoin();
      void answer(content);
    });
  }
}

/** Takes back a request to join that nobody has answered yet. */
export function cancelJoin({ auth, socket }: Pick<Shell, 'auth' | 'socket'>, joinID: unknown): void {
  const [callID] = String(joinID ?? '').split('/');
  if (!callID) return;
  const { email, name } = auth.getCurrentUser();
  socket.emit('conference:action-request', {
    callID,
    from: { id: email ?? auth.getServiceId(), name: name ?? 'Unregistered User' },
    action: { name: 'join_cancel', params: {}, destination: 'me', timestamp: new Date().toISOString() },
  });
}

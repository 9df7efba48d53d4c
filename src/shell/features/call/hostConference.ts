import type { Panel } from '../../core/overlays/panels.ts';
import type { Shell } from '../../core/shell.ts';

type Needs = Pick<
  Shell,
  | 'app'
  | 'broadcasts'
  | 'callControl'
  | 'deviceSettings'
  | 'feature'
  | 'logger'
  | 'panels'
  | 'rcMessenger'
  | 'router'
  | 'sessionControl'
  | 'storage'
  | 'toast'
>;

export interface ConferenceHost {
  hangUpCall(): void;
  /** Ends the call when one still runs, and everything that listens. The screen must still be in the page. */
  leave(): void;
}

/** The page's part in a call: it feeds the conference screen in its frame and does what the screen reports. */
export function hostConference(
  shell: Needs,
  onJoined: () => void,
  media: Pick<MediaDevices, 'addEventListener'> | undefined = navigator.mediaDevices,
): ConferenceHost {
  const {
    app,
    broadcasts,
    callControl,
    deviceSettings,
    feature,
    logger,
    panels,
    rcMessenger,
    router,
    storage,
    toast,
  } = shell;
  const life = new AbortController();
  const { signal } = life;
  let isScreenTold = false;

  async function sendSettings() {
    try {
      const settings = await deviceSettings.forConference();
      if (!signal.aborted) rcMessenger.send('settings:media-constraints', settings);
    } catch (error) {
      logger.error(error);
    }
  }
  const sendCodecs = () => {
    rcMessenger.send('settings:media-codecs', { video: storage.fsConfig.excludedCodecs });
  };

  function hangUpCall() {
    if (!callControl.getCallID()) return;
    callControl.hangUp();
    toast.show({ text: 'views.conference.notification.callEnded', icon: 'communication:call_end' });
    void router.go(storage.features.state.default.all);
  }

  /** The screen leaves the conference on the server and lets go of camera and microphone. */
  function endScreen() {
    if (!isScreenTold) rcMessenger.send('conference:hang-up', {});
    isScreenTold = true;
    rcMessenger.send('conference:cleanup');
  }

  const panelOf: Record<string, Panel> = { sidenav: 'navigation', notifications: 'notifications' };

  const reactions: Record<string, (params: Record<string, unknown>) => void> = {
    feature({ feature: name }) {
      if (name === 'contacts') feature.open('INVITE', { room: callControl.getCallID() }, true);
      const panel = panelOf[String(name)];
      if (panel) panels.toggle(panel);
    },
    join() {
      onJoined();
      // Sound and picture don't wait for the list of devices.
      rcMessenger.send('settings:media-constraints', deviceSettings.constraints());
      void sendSettings();
    },
    hang_up() {
      isScreenTold = true;
      hangUpCall();
    },
  };

  const forget = rcMessenger.onReady(() => {
    sendCodecs();
    rcMessenger.on('conference:react-conference-action', ({ action }) => {
      reactions[action.name]?.(action.params ?? {});
    });
    rcMessenger.on('conference:live-media', shell.sessionControl.follow);
    rcMessenger.on('reload-app', () => {
      // No question whether to leave, and no second try to stop what could not be stopped.
      life.abort();
      app.reload();
    });
    rcMessenger.send('conference-information', { callID: callControl.getCallID() });
    feature.broadcastFeatures();
  });

  app.onEvent('fsconfig', sendCodecs, { signal });
  broadcasts.on('mediasettings:update', sendSettings, { signal });
  broadcasts.on('callControl:callEnded', endScreen, { signal });
  media?.addEventListener('devicechange', sendSettings, { signal });
  // Closing the tab tells the other side at once.
  window.addEventListener('pagehide', callControl.hangUp, { signal });
  window.addEventListener('beforeunload', (event) => event.preventDefault(), { signal });

  return {
    hangUpCall,
    leave() {
      callControl.hangUp();
      life.abort();
      forget();
    },
  };
}

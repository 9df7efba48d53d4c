import {
  FAILED_START,
  type ArStartConfiguration,
  type ArStartResult,
  type ArViewRequest,
  type ToArView,
} from '../../../protocol/ar.ts';
import type { Shell } from '../../core/shell.ts';
import { readRequest } from './rules.ts';

export type ArRelay = ReturnType<typeof createArRelay>;

type Needs = Pick<Shell, 'host' | 'logger' | 'rcMessenger' | 'socket' | 'storage'>;

/** What the host says when the view has closed. */
const CLOSED = 'UNITY UNLOAD';
/** In ms. The view's last request goes by way of the server, and may come so much later than `CLOSED`. */
const LAST_REQUEST_WITHIN = 3000;

/** Stands between the conference screen and the phone's native AR view, which it reaches by way of the server. */
export function createArRelay({ host, logger, rcMessenger, socket, storage }: Needs) {
  /** The secret of the AR view that runs. */
  let secret: string | undefined;
  let hearsViews = false;

  function forwardRequest(request: ArViewRequest) {
    logger.log('AR view requests', request);
    const reading = readRequest(request);
    if (!reading) {
      return logger.info(`Unable to execute action request with invalid action name: ${request.name}`);
    }
    if (reading.error) logger.error(reading.error);
    for (const action of reading.forward) {
      if ('ar' in action) rcMessenger.send('angular:ar:action', action.ar);
      else rcMessenger.send('angular:conference:action', action.conference);
    }
  }

  function forwardResult({ isConnected, isErrored, isTimedOut }: ArStartResult) {
    const params = { isConnected, isErrored, isTimedOut };
    logger.log('AR view has started', params);
    rcMessenger.send('angular:ar:action', { name: 'start_complete', destination: 'me', params });
  }

  function start(configuration?: ArStartConfiguration) {
    if (!configuration) return logger.error('UNABLE TO START AR WITHOUT CONFIGURATION');
    secret = configuration.secret;
    socket.emit('cordova-unity:register', { secret });
    if (!hearsViews) {
      hearsViews = true;
      socket.on('cordova-unity:action-request', forwardRequest);
      socket.on('cordova-unity:start-complete', forwardResult);
    }

    const fail = (error: unknown) => {
      logger.error('The AR view could not be started.', error);
      host.orientation?.unlock();
      forwardResult(FAILED_START);
    };
    const hear = (message: string) => {
      logger.log('AR view says', message);
      if (message !== CLOSED) return;
      host.orientation?.unlock();
      setTimeout(() => {
        // The view has closed without its last request, and the call would stay without sound. It may have been muted.
        if (secret === configuration.secret) forwardRequest({ name: 'stop_ar', isAudioMuted: true });
      }, LAST_REQUEST_WITHIN);
    };
    logger.log('Starting the native AR view.');
    try {
      if (!host.arView) throw new Error('This host has no AR plugin.');
      host.orientation?.lock('landscape-primary').catch(logger.error);
      const connection = JSON.stringify({ ...configuration, hostname: storage.data.credentials.hostname });
      host.arView.sendMessage('Services', 'JoinCallViaCordova', connection, hear, fail);
    } catch (error) {
      fail(error);
    }
  }

  function stop() {
    if (secret) socket.emit('cordova-unity:stop', { secret });
    secret = undefined;
  }

  return {
    start,
    stop,
    point(params: ToArView['cordova-unity:pointer']['params']) {
      if (secret) socket.emit('cordova-unity:pointer', { secret, params });
    },
    tellState(params: ToArView['cordova-unity:state-complete']['params']) {
      if (secret) socket.emit('cordova-unity:state-complete', { secret, params });
    },
    tellMicrophone(params: ToArView['cordova-unity:participant-state-update']['params']) {
      if (secret) socket.emit('cordova-unity:participant-state-update', { secret, params });
    },
  };
}

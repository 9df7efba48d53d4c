import { FAILED_START, type ArStartConfiguration } from '../../../protocol/ar.ts';
import type { Shell } from '../../core/shell.ts';
import type { ArRelay } from './arRelay.ts';

type Needs = Pick<Shell, 'broadcasts' | 'logger' | 'rcMessenger' | 'service'>;

/** Passes what the conference screen wants to the native AR view. The relay between them is loaded with the first start. */
export function createArService({ broadcasts, logger, rcMessenger, service }: Needs) {
  let relay: Promise<ArRelay | undefined> | undefined;
  let forgetWiring: (() => void) | undefined;

  /** Calls the relay in the order of asking, also while it is on its way. */
  const withRelay = (use: (loaded: ArRelay) => void) => void relay?.then((loaded) => loaded && use(loaded));
  const stop = () => withRelay((loaded) => loaded.stop());

  async function load() {
    try {
      return service((await import('./arRelay.ts')).createArRelay);
    } catch (error) {
      relay = undefined;
      logger.error('The AR relay could not be loaded.', error);
      rcMessenger.send('angular:ar:action', {
        name: 'start_complete',
        destination: 'me',
        params: FAILED_START,
      });
      return undefined;
    }
  }

  function start(configuration?: ArStartConfiguration) {
    relay ??= load();
    withRelay((loaded) => loaded.start(configuration));
  }

  // The conference screen is gone then, and can't ask.
  broadcasts.on('callControl:callEnded', stop);

  return {
    /** Has to be called with every start of the conference page. */
    init() {
      forgetWiring?.();
      forgetWiring = rcMessenger.onReady(() => {
        rcMessenger.on('ar:start-ar', start);
        rcMessenger.on('ar:stop-ar', stop);
        rcMessenger.on('ar:pointer', (params) => withRelay((loaded) => loaded.point(params)));
        rcMessenger.on('ar:state-change', (params) => withRelay((loaded) => loaded.tellState(params)));
        rcMessenger.on('conference:state-change', (params) =>
          withRelay((loaded) => loaded.tellMicrophone(params)),
        );
      });
    },
  };
}

import type { ConnectionTestConstants } from '../../../protocol/connectionTest.ts';
import type { TextKey } from '../../app/translations.ts';
import type { Widgets } from '../../app/widgets.ts';
import { connectionTestSlice, LINE_KINDS } from './connectionTestSlice.ts';
import type { KCM } from './kazoo/KCM.ts';
import type { HostDevices } from './probes/devices.ts';

export interface TestSettings extends ConnectionTestConstants {
  /** Where the server's socket answers. */
  NOXA_WEBSOCKET?: string;
}

interface Host {
  isIOSApp: boolean;
  devices: HostDevices;
  /** The page, or in an app, whose page is a file of its own, the server. */
  address: string;
}

interface RunFacts {
  /** All steps one after another, not one alone. */
  isFull: boolean;
  signal: AbortSignal;
  settings: Promise<TestSettings>;
  /** What the calls go to in place of the media server, where an installation has it. */
  telephony: Promise<KCM | undefined>;
  host: Host;
  /** Plays all sounds of the run. */
  player: HTMLAudioElement;
}

/** One test from its start to its end, or to the beginning of the next one. */
export type Run = ReturnType<typeof createRun>;

export type Step = (run: Run) => Promise<void>;

const TIMED: (keyof typeof LINE_KINDS)[] = ['failure', 'success', 'information'];

export function createRun(
  { widgetsStore, translationService }: Pick<Widgets, 'widgetsStore' | 'translationService'>,
  about: RunFacts,
) {
  const { signal } = about;
  /** Drops what a run finds out after its end: the next run has cleared the results by then. */
  const send = connectionTestSlice.sender((action) => {
    if (!signal.aborted) widgetsStore.dispatch(action);
  });
  const add = send('STATUS_TEXT');

  return {
    ...about,
    send,
    /** Tests that go on though their step's time was up. The run ends only after them. */
    latecomers: [] as Promise<unknown>[],
    /** Adds a line to what the person reads. */
    tell(kind: keyof typeof LINE_KINDS, key: TextKey, value = '') {
      const time = TIMED.includes(kind) ? `[${new Date().toLocaleTimeString()}] - ` : '';
      add({ stat: LINE_KINDS[kind], text: time + translationService.get()(key) + value });
    },
  };
}

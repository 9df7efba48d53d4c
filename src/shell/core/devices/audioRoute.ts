import type { Host } from '../host/host.ts';
import type { Logger } from '../reports/logger.ts';
import type { Storage } from '../storage/storage.ts';

const SPEAKER = { label: 'Speaker', deviceId: 'speaker', id: 'speaker' };
const DEFAULT = { label: 'Default', deviceId: 'default', id: 'default' };

/** On an iPhone a call sounds from the loudspeaker, unless a headset is plugged in. */
export function createAudioRoute(
  { audioRoute }: Pick<Host, 'audioRoute'>,
  storage: Pick<Storage, 'data'>,
  logger: Pick<Logger, 'log' | 'error'>,
) {
  return async (isForced: boolean) => {
    if (!audioRoute) return;
    try {
      const outputs = await audioRoute.outputs();
      const isOnPhone = outputs.some((name) => name === 'builtin-speaker' || name === 'builtin-receiver');
      const wanted = isOnPhone ? SPEAKER : DEFAULT;
      const { selectedOutput } = storage.data;
      if (!isForced && selectedOutput && selectedOutput.id === wanted.id) return;
      storage.data.selectedOutput = wanted;
      await audioRoute.choose(wanted.id);
      logger.log(`Sink changed to [${wanted.id}]`);
    } catch (error) {
      logger.error(error);
    }
  };
}

import { state, type Readable } from '../../../../shared/state.ts';
import type { Logger } from '../../../core/reports/logger.ts';

/** Whether a tool shares the screen with the conference: no second one is offered meanwhile. */
export interface SplitFeatureService {
  isOpen: Readable<boolean>;
  start(): void;
  end(): void;
}

export function createSplitFeature({ logger }: { logger: Pick<Logger, 'dev'> }): SplitFeatureService {
  const isOpen = state(false);
  return {
    isOpen,
    start() {
      isOpen.set(true);
      logger.dev('Splitfeature started');
    },
    end() {
      isOpen.set(false);
      logger.dev('Splitfeature ended');
    },
  };
}

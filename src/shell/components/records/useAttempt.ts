import type { TextKey } from '../../core/texts/texts.ts';
import { useShell } from '../../core/useShell.ts';
import { failureText } from './faults.ts';

/** A text key, or what finds it for an error. */
export type Failure = TextKey | ((error: unknown) => string);

/** Changes something on the server and says how it went. The list follows the server either way. */
export function useAttempt(load: () => Promise<unknown>) {
  const { logger, toast } = useShell();
  return async (task: () => Promise<unknown>, failure: Failure, success?: TextKey) => {
    try {
      await task();
      if (success) toast.show({ text: success, type: 'success' });
    } catch (error) {
      logger.error(error);
      const usual = typeof failure === 'string' ? failure : failure(error);
      toast.show({ text: failureText(error, usual), type: 'error' });
    }
    await load();
  };
}

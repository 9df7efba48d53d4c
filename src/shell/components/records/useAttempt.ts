import { useShell } from '../../core/useShell.ts';

/** Changes something on the server and says how it went. The list follows the server either way. */
export function useAttempt(load: () => Promise<unknown>) {
  const { logger, toast } = useShell();
  return async (task: () => Promise<unknown>, failure: string, success?: string) => {
    try {
      await task();
      if (success) toast.show({ text: success, type: 'success' });
    } catch (error) {
      logger.error(error);
      toast.show({ text: failure, type: 'error' });
    }
    await load();
  };
}

import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAvailability } from './availability.ts';

/** Saves what `prepare` brings, if anything, and says how it went. The dialog closes when it worked. */
export function useSave(close: () => void) {
  const { toast } = useShell();
  const availability = useService(createAvailability);

  return async (prepare: () => Promise<Partial<AvailabilityRecord> | undefined>) => {
    try {
      const record = await prepare();
      if (!record) return;
      await availability.save(record);
      toast.show({ text: 'general.label.saved', type: 'success' });
      close();
    } catch {
      toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
    }
  };
}

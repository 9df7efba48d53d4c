import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import type { useDraft } from '../../components/records/useDraft.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAvailability } from './availability.ts';

/** Saves what `recordOf` makes of the draft, and says how it went. The dialog closes when it worked. */
export function useSave<Draft extends object>(
  { storeAll }: Pick<ReturnType<typeof useDraft<Draft>>, 'storeAll'>,
  close: () => void,
) {
  const { toast } = useShell();
  const availability = useService(createAvailability);

  return async (
    recordOf: (written: Draft) => Partial<AvailabilityRecord>,
    isReady: (written: Draft) => boolean | Promise<boolean>,
  ) => {
    try {
      const send = (written: Draft, life: AbortSignal) => availability.save(recordOf(written), life);
      if (!(await storeAll(send, isReady))) return;
      toast.show({ text: 'general.label.saved', type: 'success' });
      close();
    } catch {
      toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
    }
  };
}

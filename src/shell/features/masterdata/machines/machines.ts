import type { Machine } from '../../../../protocol/machines.ts';
import { lazyPart, loadPart } from '../../../../ui/lazyPart.tsx';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import type { Shell } from '../../../core/shell.ts';
import { Themed } from '../../../frame/hosts/DialogHost.tsx';
import { byName } from '../../admin/byName.ts';
import { readableFields } from '../fields/rules.ts';

const SelectMachineDialog = lazyPart(() => import('./SelectMachineDialog.tsx'));

/** The machines that a call can be about. */
export function createMachines({ dialogs, http, texts }: Pick<Shell, 'dialogs' | 'http' | 'texts'>) {
  /** All by name, each with a summary of what its fields hold, in the person's language. */
  const prepare = (machines: unknown): Machine[] =>
    Array.isArray(machines)
      ? machines.toSorted(byName).map((machine: Machine) => ({
          ...machine,
          readableFields: readableFields(machine.fields, texts.language.get()),
        }))
      : [];

  return {
    prepare,
    /** Loads the machines, and the code of the dialog that offers them. Rejects when there are none. */
    async get(signal: AbortSignal): Promise<Machine[]> {
      const answer = http.call('GET /api/machines/', { signal });
      const code = [loadPart(SelectMachineDialog), loadPart(Themed)];
      const tooLate = new Promise<never>((_, reject) => signal.addEventListener('abort', reject));
      const [machines] = await Promise.race([Promise.all([answer.then(prepare), ...code]), tooLate]);
      if (machines.length === 0) throw new Error('There are no machines.');
      return machines;
    },
    /** Asks which one the call to `callee` is about: null for none. Rejects when there shall be no call. */
    choose(localMachines: Machine[], callee: string, signal: AbortSignal): Promise<Machine | null> {
      const options = { multiple: true, fullscreen: isTabletScreen(), signal };
      return dialogs.show(SelectMachineDialog, { localMachines, callee }, options);
    },
  };
}

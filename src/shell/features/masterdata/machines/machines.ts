import type { Machine } from '../../../../protocol/machines.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import type { Shell } from '../../../core/shell.ts';
import { readableFields } from '../fields/rules.ts';

const SelectMachineDialog = lazyPart(() => import('./SelectMachineDialog.tsx'));

/** The machines that a call can be about. */
export function createMachines({ dialogs, http, texts }: Pick<Shell, 'dialogs' | 'http' | 'texts'>) {
  /** Gives each a summary of what its fields hold, in the person's language. */
  const prepare = (machines: unknown): Machine[] =>
    Array.isArray(machines)
      ? machines.map((machine: Machine) => ({
          ...machine,
          readableFields: readableFields(machine.fields, texts.language.get()),
        }))
      : [];

  return {
    prepare,
    /** Rejects when there are none. */
    async get(): Promise<Machine[]> {
      const machines = prepare(await http.call('GET /api/machines/'));
      if (machines.length === 0) throw new Error('There are no machines.');
      return machines;
    },
    /** Asks which one a call is about: null for none. Rejects when there shall be no call. */
    choose: (localMachines: Machine[]): Promise<Machine | null> =>
      dialogs.show(SelectMachineDialog, { localMachines }, { multiple: true, fullscreen: isTabletScreen() }),
  };
}

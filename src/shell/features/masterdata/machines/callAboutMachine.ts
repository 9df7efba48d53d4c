import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { Shell } from '../../../core/shell.ts';
import { createMachines } from './machines.ts';

type Needs = Pick<Shell, 'callControl' | 'feature' | 'service'>;

/** Calls somebody; a team with machines is asked first which one it is about, and may turn back there. */
export async function callAboutMachine(needs: Needs, contact: ContactRecord): Promise<void> {
  const { callControl, feature, service } = needs;
  const machines = service(createMachines);
  const known = feature.isEnabled('MACHINES') ? await machines.get().catch(() => []) : [];
  const machine = known.length > 0 ? await machines.choose(known).catch(() => undefined) : null;
  if (machine !== undefined) callControl.openDialogAndCallUser(contact, machine);
}

import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { Shell } from '../../../core/shell.ts';
import { createMachines } from './machines.ts';

type Needs = Pick<Shell, 'callControl' | 'feature' | 'platform' | 'service'>;

/** Calls somebody; a team with machines is asked first which one it is about, and may turn back there. */
export async function callAboutMachine(needs: Needs, contact: ContactRecord): Promise<void> {
  const { callControl, feature, platform, service } = needs;
  const asks = !platform.vuzix && feature.isEnabled('MACHINES');
  const machines = service(createMachines);
  const known = asks ? await machines.get().catch(() => []) : [];
  const machine = known.length > 0 ? await machines.choose(known).catch(() => undefined) : null;
  if (machine !== undefined) callControl.openDialogAndCallUser(contact, machine);
}

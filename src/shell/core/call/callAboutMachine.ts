import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { Shell } from '../shell.ts';

type Needs = Pick<Shell, 'callControl' | 'feature' | 'machines' | 'platform'>;

/** Calls somebody; a team with machines is asked first which one it is about, and may turn back there. */
export async function callAboutMachine(needs: Needs, contact: ContactRecord): Promise<void> {
  const { callControl, feature, machines, platform } = needs;
  const asks = machines && !platform.vuzix && feature.isEnabled('MACHINES');
  const known = asks ? await machines.get().catch(() => []) : [];
  const machine = asks && known.length > 0 ? await machines.choose(known).catch(() => undefined) : null;
  if (machine !== undefined) callControl.openDialogAndCallUser(contact, machine);
}

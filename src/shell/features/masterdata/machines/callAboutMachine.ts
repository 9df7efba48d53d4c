import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { Machine } from '../../../../protocol/machines.ts';
import { isTabletScreen } from '../../../core/isSmallScreen.ts';
import type { Shell } from '../../../core/shell.ts';
import { createMachines } from './machines.ts';
import { PreparedCall } from './PreparedCall.tsx';

/** Longer than this a call doesn't wait for the machines, which it can do without. */
const MOMENT = 1500;
/** Most answers are there before this, and nothing needs to flash up. */
const BLINK = 150;

type Needs = Pick<Shell, 'callControl' | 'dialogs' | 'feature' | 'router' | 'service'>;

/** Calls somebody; a team with machines is asked first which one it is about, and may turn back there. */
export function createMachineCalls({ callControl, dialogs, feature, router, service }: Needs) {
  const machines = service(createMachines);
  let latest = new AbortController();

  /** The person sees meanwhile whom they call, and can turn back. */
  async function fetchMachines(callee: string, life: AbortController): Promise<Machine[]> {
    const wait = new AbortController();
    const signal = AbortSignal.any([life.signal, wait.signal]);
    const look = { plain: true, multiple: true, fullscreen: isTabletScreen() };
    const timer = setTimeout(() => {
      dialogs.show(PreparedCall, { callee }, { ...look, signal }).catch(() => signal.aborted || life.abort());
    }, BLINK);
    try {
      return await machines.get(AbortSignal.any([life.signal, AbortSignal.timeout(MOMENT)]));
    } catch {
      return [];
    } finally {
      clearTimeout(timer);
      wait.abort();
    }
  }

  return {
    /** One at a time: the last press counts. */
    async call(contact: ContactRecord): Promise<void> {
      latest.abort();
      if (!feature.isEnabled('MACHINES')) return callControl.openDialogAndCallUser(contact, null);
      const life = new AbortController();
      const { signal } = life;
      latest = life;
      // Opening another page, such as that of another call, gives up this one.
      const forget = router.current.watch(() => life.abort());
      try {
        const known = await fetchMachines(contact.name, life);
        if (signal.aborted) return;
        const machine = known.length > 0 ? await machines.choose(known, contact.name, signal) : null;
        callControl.openDialogAndCallUser(contact, machine);
      } catch {
        // They turned back at the choice.
      } finally {
        forget();
      }
    },
  };
}

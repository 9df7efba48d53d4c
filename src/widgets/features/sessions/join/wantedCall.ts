import type { Widgets } from '../../../app/widgets.ts';

/** Knows which call the person wants into. Its address doesn't tell: anybody can have written that. */
export function createWantedCall({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  let wanted = '';
  return {
    /** The person has pressed for it. */
    want(callID: string) {
      wanted = callID;
    },
    /** Each wish counts only once. */
    take(callID: string): { wantsIn: boolean; wasInterrupted: boolean; wasHeard?: boolean | undefined } {
      const wish = { wantsIn: wanted === callID, wasInterrupted: false };
      wanted = '';
      shellBridge.send('conference:address-opened', {
        callID,
        enterAtOnce(wasInterrupted = false, wasHeard?: boolean) {
          Object.assign(wish, { wantsIn: true, wasInterrupted, wasHeard });
        },
      });
      return wish;
    },
  };
}

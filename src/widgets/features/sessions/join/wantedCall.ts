import type { Widgets } from '../../../app/widgets.ts';

/** Knows which call the person wants into. Its address doesn't tell: anybody can have written that. */
export function createWantedCall({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  let wanted = '';
  return {
    /** The person has pressed for it. */
    want(callID: string) {
      wanted = callID;
    },
    /** One wish opens one door. */
    take(callID: string): boolean {
      let isWanted = wanted === callID;
      wanted = '';
      shellBridge.send('conference:address-opened', {
        callID,
        enterAtOnce() {
          isWanted = true;
        },
      });
      return isWanted;
    },
  };
}

import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { AddressBar } from './router.ts';

const FRAGMENT = '#!';

/** Each entry of the history carries its position, for the browser doesn't tell in which direction it moved. */
function positionOfEntry(): number | undefined {
  const { position } = fieldsOf(history.state);
  return typeof position === 'number' ? position : undefined;
}

/** Real paths in the browser; in the phone apps, whose page is a file, the part after "#!". */
export function createAddressBar(isInFragment: boolean): AddressBar {
  let position = 0;
  let url = '';

  function arrive(at: number) {
    position = at;
    history.replaceState({ position }, '');
    if (!isInFragment) url = location.pathname + location.search;
    else url = location.hash.startsWith(FRAGMENT) ? location.hash.slice(FRAGMENT.length) : '';
  }
  arrive(positionOfEntry() ?? 0);

  const write: AddressBar['write'] = (next, how) => {
    url = next;
    position = (positionOfEntry() ?? position) + (how === 'push' ? 1 : 0);
    history[`${how}State`]({ position }, '', isInFragment ? FRAGMENT + url : url);
    dispatchEvent(new Event('locationchange'));
  };

  return {
    read: () => url,
    write,
    catchBack() {
      if (position === 0) write(url, 'push');
    },
    onMove(holds, follow) {
      addEventListener('popstate', async () => {
        // An edited fragment is a new entry.
        const steps = (positionOfEntry() ?? position + 1) - position;
        if (steps === 0) return;
        // After an entry pushed in answer to Back, Chromium's next Back would skip the whole client.
        if (holds(steps < 0)) return history.go(-steps);
        arrive(position + steps);
        if ((await follow()) === 'unchanged' && Math.abs(steps) === 1) history.go(steps);
      });
    },
  };
}

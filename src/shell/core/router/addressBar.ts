import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { AddressBar } from './router.ts';
import type { Steps } from './steps.ts';

const FRAGMENT = '#!';

/** What each entry of the history carries. */
interface Entry {
  /** The place of the entry in the history. The browser doesn't tell in which direction it moved. */
  position: number;
  steps?: Steps;
  /** The entry below shows the same, so this one's place is free. */
  isDouble?: boolean;
}

function readEntry(): Partial<Entry> {
  const { position, steps, isDouble } = fieldsOf(history.state);
  return {
    position: typeof position === 'number' ? position : undefined,
    steps: Array.isArray(steps) ? steps.map(String) : [],
    isDouble: isDouble === true,
  };
}

/** Real paths in the browser; in the phone apps, whose page is a file, the part after "#!". */
export function createAddressBar(isInFragment: boolean): AddressBar {
  let position = 0;
  let url = '';

  function arrive(at: number) {
    position = at;
    history.replaceState({ ...readEntry(), position } satisfies Entry, '');
    if (!isInFragment) url = location.pathname + location.search;
    else url = location.hash.startsWith(FRAGMENT) ? location.hash.slice(FRAGMENT.length) : '';
  }
  arrive(readEntry().position ?? 0);

  function put(how: 'push' | 'replace', content: Omit<Entry, 'position'> = {}) {
    const present = readEntry();
    const isNew = how === 'push' && !present.isDouble;
    position = (present.position ?? position) + (isNew ? 1 : 0);
    const entry: Entry = { ...content, position };
    history[isNew ? 'pushState' : 'replaceState'](entry, '', isInFragment ? FRAGMENT + url : url);
  }

  const write: AddressBar['write'] = (next, how) => {
    url = next;
    put(how);
    dispatchEvent(new Event('locationchange'));
  };

  return {
    read: () => url,
    write,
    steps: () => readEntry().steps ?? [],
    step(steps, kind) {
      const { isDouble } = readEntry();
      if (kind !== 'in') return put('replace', { steps, isDouble: kind === 'out' || isDouble });
      // Back opens the former screen as it was opened last.
      put('replace', { steps: steps.slice(0, -1), isDouble });
      put('push', { steps });
    },
    catchBack() {
      if (position === 0) write(url, 'push');
    },
    onMove(holds, follow) {
      // A link may have changed the address while the client was starting.
      arrive(readEntry().position ?? position + 1);
      addEventListener('popstate', async () => {
        // An edited fragment is a new entry.
        const steps = (readEntry().position ?? position + 1) - position;
        if (steps === 0) return;
        // After an entry pushed in answer to Back, Chromium's next Back would skip the whole client.
        if (holds(steps < 0)) return history.go(-steps);
        arrive(position + steps);
        if ((await follow()) === 'unchanged' && Math.abs(steps) === 1) history.go(steps);
      });
    },
  };
}

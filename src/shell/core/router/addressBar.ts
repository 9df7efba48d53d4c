import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { AddressBar } from './router.ts';
import { isSamePlace, type Steps } from './steps.ts';

const FRAGMENT = '#!';

/** What each entry of the history carries. */
interface Entry {
  /** The place of the entry in the history. The browser doesn't tell in which direction it moved. */
  position: number;
  steps?: Steps;
  /** The screens of the entry below, when that is of the same page. */
  below?: Steps;
}

function readEntry(): Partial<Entry> {
  const { position, steps, below } = fieldsOf(history.state);
  return {
    position: typeof position === 'number' ? position : undefined,
    steps: Array.isArray(steps) ? steps.map(String) : [],
    below: Array.isArray(below) ? below.map(String) : undefined,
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
    const { steps = [], below } = present;
    // Where the entry below shows the same, this one's place is free.
    const isNew = how === 'push' && !(below && isSamePlace(below, steps));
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
      const { below } = readEntry();
      if (kind !== 'in') return put('replace', { steps, below });
      // Back opens the former screen as it was opened last.
      const former = steps.slice(0, -1);
      put('replace', { steps: former, below });
      put('push', { steps, below: former });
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

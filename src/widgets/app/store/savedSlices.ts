import type { Store } from 'redux';

import type { Slice } from './slice.ts';

const SAVED = 'redux-state:';
/** Gone when somebody has cleared the device's data meanwhile: then this frame must not write its own back. */
const ACTIVE = `${SAVED}active`;

const pickFields = (record: object, fields: readonly string[]) =>
  Object.fromEntries(Object.entries(record).filter(([field, value]) => fields.includes(field) && value));

/** What an earlier frame saved of a slice. */
export function savedFields({ name, saved }: Slice, storage: Storage): object {
  if (saved.length === 0) return {};
  try {
    return pickFields(JSON.parse(storage.getItem(SAVED + name) ?? '{}') ?? {}, saved);
  } catch {
    return {};
  }
}

/** Writes the fields that the slices name, and nothing else. On change: phones close a page without a word. */
export function keepSaved(
  store: Pick<Store<object>, 'getState' | 'subscribe'>,
  slices: Slice[],
  storage: Storage,
): void {
  const textOf = ({ of, saved }: Slice) => JSON.stringify(pickFields(of(store.getState()), saved));
  const write = (key: string, text: string) => {
    try {
      storage.setItem(key, text);
    } catch (error) {
      console.error(error);
    }
  };

  const written = new Map(slices.filter(({ saved }) => saved.length).map((slice) => [slice, textOf(slice)]));
  write(ACTIVE, 'true');
  store.subscribe(() => {
    for (const [slice, before] of written) {
      const text = textOf(slice);
      if (text === before || !storage.getItem(ACTIVE)) continue;
      written.set(slice, text);
      write(SAVED + slice.name, text);
    }
  });
}

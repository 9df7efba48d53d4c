import type { WidgetsState, WidgetsStore } from './store.ts';

/**
 * The fields that outlive the frame, by slice; nothing else is written. The join screen hands its choices to the
 * conference screen, a frame of its own, this way.
 */
const savedFields: { [Slice in keyof WidgetsState]?: (keyof WidgetsState[Slice])[] } = {
  settings: ['mediaPreferences'],
  remoteServiceLocal: ['lastUsedServiceNumbers'],
};

const SAVED = 'redux-state:';
/** Gone when somebody has cleared the device's data meanwhile: then this frame must not write its own back. */
const ACTIVE = `${SAVED}active`;
const slices = Object.keys(savedFields) as (keyof typeof savedFields)[];

function savedCopy(storage: Storage, slice: string): Record<string, unknown> {
  try {
    return JSON.parse(storage.getItem(SAVED + slice) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

const fieldsOf = (record: object, fields: readonly string[]) =>
  Object.fromEntries(Object.entries(record).filter(([field, value]) => fields.includes(field) && value));

/** The state to start with: `initial`, with what an earlier frame saved. */
export function withSaved(initial: WidgetsState, storage: Storage): WidgetsState {
  const state = { ...initial };
  for (const slice of slices) {
    const saved = fieldsOf(savedCopy(storage, slice), savedFields[slice] ?? []);
    Object.assign(state, { [slice]: { ...initial[slice], ...saved } });
  }
  return state;
}

/** Saves on change: phones close a page without a word. */
export function keepSaved(store: Pick<WidgetsStore, 'getState' | 'subscribe'>, storage: Storage): void {
  const textOf = (slice: (typeof slices)[number]) =>
    JSON.stringify(fieldsOf(store.getState()[slice], savedFields[slice] ?? []));
  const write = (key: string, text: string) => {
    try {
      storage.setItem(key, text);
    } catch (error) {
      console.error(error);
    }
  };

  const written = new Map(slices.map((slice) => [slice, textOf(slice)]));
  write(ACTIVE, 'true');
  store.subscribe(() => {
    for (const slice of slices) {
      const text = textOf(slice);
      if (written.get(slice) === text || !storage.getItem(ACTIVE)) continue;
      written.set(slice, text);
      write(SAVED + slice, text);
    }
  });
}

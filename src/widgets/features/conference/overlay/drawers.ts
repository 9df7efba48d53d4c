import { state } from '../../../../shared/state.ts';

export type DrawerId = 'chat' | 'participants' | 'notes' | 'arFlags';

/** Which side drawer is open: at most one. */
export function createDrawers() {
  const drawer = state<DrawerId | null>(null);
  return {
    drawer,
    toggle: (id: DrawerId) => drawer.set(drawer.get() === id ? null : id),
    close: () => drawer.set(null),
  };
}

import type { ConferenceState } from '../../../../protocol/conference.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { controlInputs } from '../overlay/controlInputs.ts';
import { offeredEntries, watchEntries } from './toolbarEntries.ts';
import type { ToolbarEntry } from './toolbarEntry.ts';

/** In ms. Nobody has seen yet what another member has switched since. */
const UNSEEN = 700;
/** In ms. What is switched later than this after an own press, which may have come to nothing, was another member. */
const LONGEST_SWITCHING = 5000;

/**
 * Presses the entries of the toolbar, wherever they are shown. Two members may mean to switch the same thing at once, and
 * the later press would undo the first: so for a moment after another member has switched it, a press does nothing.
 */
export function createPresses(widgets: Widgets) {
  const { widgetsStore } = widgets;
  const texts = new Map<string, string>();
  const pressed = new Map<string, number>();
  /** The entries that another member has switched just now. */
  const held = state<readonly string[]>([]);
  let seen: ConferenceState | undefined;

  function hold(id: string) {
    held.set([...held.get(), id]);
    setTimeout(() => held.set(held.get().toSpliced(held.get().indexOf(id), 1)), UNSEEN);
  }

  function look() {
    const inputs = controlInputs(widgets, widgetsStore.getState());
    // This device opens and closes its microphone and camera by itself, too.
    const isFromOthers = inputs.call !== seen;
    seen = inputs.call;
    for (const { id, text } of offeredEntries(inputs)) {
      const isNews = isFromOthers && texts.has(id) && texts.get(id) !== text;
      if (isNews) {
        const isOwn = performance.now() - (pressed.get(id) ?? -Infinity) <= LONGEST_SWITCHING;
        // What comes after it is another member's.
        if (isOwn) pressed.delete(id);
        else hold(id);
      }
      texts.set(id, text);
    }
  }
  look();
  widgetsStore.subscribe(look);
  watchEntries(widgets, look);

  return {
    held,
    press(entry: ToolbarEntry): void {
      if (held.get().includes(entry.id)) return;
      pressed.set(entry.id, performance.now());
      entry.press(widgets);
    },
  };
}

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
  const switched = new Map<string, number>();
  const isWithin = (time: number, at = -Infinity) => performance.now() - at < time;

  function look(isFromServer = false) {
    for (const { id, text } of offeredEntries(controlInputs(widgets, widgetsStore.getState()))) {
      const isOwn = !isFromServer || isWithin(LONGEST_SWITCHING, pressed.get(id));
      if (texts.has(id) && texts.get(id) !== text && !isOwn) switched.set(id, performance.now());
      texts.set(id, text);
    }
  }
  look();
  widgetsStore.subscribe(() => look(true));
  // This device opens and closes its microphone and camera by itself, too.
  watchEntries(widgets, () => look());

  return (entry: ToolbarEntry): void => {
    if (isWithin(UNSEEN, switched.get(entry.id))) return;
    pressed.set(entry.id, performance.now());
    entry.press(widgets);
  };
}

import type { Route } from './addresses/routes.ts';
import type { Slice } from './store/slice.ts';
import type { Widgets } from './widgets.ts';

/** All that the app knows of a feature: the default export of its `plugin.ts`. Every frame loads what that imports. */
export interface Plugin {
  routes?: Route[];
  /** Services that hear the shell or the server before a screen is open. They only listen and keep state. */
  atStart?: ((widgets: Widgets) => unknown)[];
  /** Slices that save fields. Any other joins the store with its first action. */
  slices?: Slice[];
}

export const gather = (plugins: Plugin[]): Required<Plugin> => ({
  routes: plugins.flatMap(({ routes = [] }) => routes),
  atStart: plugins.flatMap(({ atStart = [] }) => atStart),
  slices: plugins.flatMap(({ slices = [] }) => slices),
});

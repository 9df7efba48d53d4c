import type { FeatureDialogs } from './catalogue/featureService.ts';
import type { Places } from './catalogue/places.ts';
import type { Route } from './catalogue/routes.ts';
import type { Shell } from './shell.ts';

/** All that the shell knows of a feature: the default export of its `plugin.ts`, which is part of the first page. */
export interface Plugin {
  routes?: Route[];
  dialogs?: FeatureDialogs;
  places?: Partial<Places>;
  /** Services that hear the server before a screen is open. They only listen and keep state. */
  atStart?: ((shell: Shell) => unknown)[];
}

/** What all plugins bring together. */
export interface Plugins extends Required<Plugin> {
  places: Places;
}

function refuseTwins(kind: string, names: string[]) {
  const twin = names.find((name, index) => names.indexOf(name) !== index);
  if (twin !== undefined) throw new Error(`The ${kind} ${twin} is claimed twice.`);
}

/** Throws when a route or a dialog is claimed twice: one of the two would silently never open. */
export function joinPlugins(plugins: Plugin[]): Plugins {
  const routes = plugins.flatMap(({ routes = [] }) => routes);
  const dialogs = plugins.flatMap(({ dialogs = {} }) => Object.entries(dialogs));
  const place = (name: keyof Places) => plugins.flatMap(({ places }) => places?.[name] ?? []);

  refuseTwins(
    'route',
    routes.map(({ name }) => name),
  );
  refuseTwins(
    'path',
    routes.map(({ path }) => path),
  );
  refuseTwins(
    'dialog',
    dialogs.map(([name]) => name),
  );

  return {
    routes,
    dialogs: Object.fromEntries(dialogs),
    places: {
      abovePages: place('abovePages'),
      atChatEntry: place('atChatEntry'),
      atPicture: place('atPicture'),
      belowName: place('belowName'),
      lastLine: place('lastLine'),
      notificationPanel: place('notificationPanel'),
    },
    atStart: plugins.flatMap(({ atStart = [] }) => atStart),
  };
}

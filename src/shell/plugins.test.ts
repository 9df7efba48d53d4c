import { expect, test } from 'vitest';

import { buildCatalogue } from './core/catalogue/catalogue.ts';
import { joinPlugins, type Plugin } from './core/plugin.ts';
import frame from './frame/plugin.ts';

test('what the catalogue offers as a page or a dialog has one', () => {
  const features = import.meta.glob<Plugin>('./features/*/plugin.ts', { eager: true, import: 'default' });
  const { routes, dialogs } = joinPlugins([frame, ...Object.values(features)]);
  const pages = routes.map(({ name }) => name.toUpperCase());
  const without = [...buildCatalogue([]).values()].filter(
    ({ id, state, dialog }) =>
      (state?.isEnabled && !pages.includes(state.name ?? id)) || (dialog?.isEnabled && !dialogs[id]),
  );
  // The whiteboard's service opens its dialog; the other two lead to the start page.
  expect(without.map(({ id }) => id)).toEqual(['WHITEBOARD', 'APPLICATION_SETTINGS', 'SPLITVIEW']);
});

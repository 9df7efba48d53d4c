import type { FeatureList } from '../../../../protocol/bridge.ts';
import type { Settings } from '../../../app/settings/settingsSlice.ts';
import type { WidgetsState } from '../../../app/store/store.ts';
import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { conferenceSlice, type ConferenceSlice } from '../conferenceSlice.ts';

/** The data by which the entries of the toolbar and of the drawers decide how they look. */
export interface ControlInputs extends ConferenceSlice, Pick<Widgets, 'platformService' | 'service'> {
  settings: Settings;
  features: FeatureList;
  /** The whole store, for what other features keep in it. */
  state: WidgetsState;
}

export const controlInputs = (
  { platformService, service }: Pick<Widgets, 'platformService' | 'service'>,
  state: WidgetsState,
): ControlInputs => ({
  ...conferenceSlice.of(state),
  settings: state.settings,
  features: state.features,
  state,
  platformService,
  service,
});

/** Whether the team's lists name a feature, switched on or not. */
export const isAvailable = ({ enabled, optional }: FeatureList, id: string): boolean =>
  Boolean(optional[id] ?? enabled[id]);

export function useControlInputs(): ControlInputs {
  const state = useWidgetsState((whole) => whole, { devModeChecks: { identityFunctionCheck: 'never' } });
  return controlInputs(useWidgets(), state);
}

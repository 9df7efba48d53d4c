import { isVideoConnected } from '../members.ts';
import type { ToolbarEntry } from '../toolbar/toolbarEntry.ts';
import { createArActions } from './arActions.ts';
import { arSlice } from './arSlice.ts';
import { startAr } from './startAr.ts';

export const arEntry: ToolbarEntry = {
  id: 'ar',
  look({ currentParticipant: { live, skills }, features, platformService, state }) {
    const { status } = arSlice.of(state);
    const isPossible =
      platformService.hasNativeARSupport() &&
      (features.optional.AR_MODE ?? features.enabled.AR_MODE)?.isEnabled === true &&
      Boolean(skills.unmute_session && skills.claim_session && skills.feature) &&
      isVideoConnected(live) &&
      status === 'off';
    if (!isPossible && !platformService.configuration.general.debug) return undefined;
    return status === 'starting'
      ? { icon: 'ar_disabled', text: 'conference.additional-buttons.stop-armode', isDisabled: true }
      : { icon: 'ar', text: 'conference.additional-buttons.start-armode' };
  },
  press(widgets) {
    const { status } = arSlice.of(widgets.widgetsStore.getState());
    if (status === 'starting') widgets.service(createArActions).toggleAR();
    else startAr(widgets);
  },
};

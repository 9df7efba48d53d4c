import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { isVideoActive } from './picture.ts';

/** Covers the last frame while no picture comes. The iOS app's picture lies behind the page, which must stay clear. */
export function ConferenceBackground() {
  const { platformService } = useWidgets();
  const isActive = useWidgetsState((state) => isVideoActive(conferenceSlice.of(state)));
  const cover = isActive ? '' : 'conference-background-blur';
  const black = platformService.isIOSApp() ? '' : 'conference-background-black';
  return <div className={`conference-background ${cover} ${black}`} />;
}

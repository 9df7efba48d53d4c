import type { TextKey } from '../../../app/translations.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { CallTimer } from '../controls/CallTimer.tsx';
import { isRecorded } from '../members.ts';
import { ControlButton } from '../toolbar/ControlButton.tsx';
import { FloatingToolbar } from '../toolbar/FloatingToolbar.tsx';

/** The shell opens these panels when it sees the action. */
const shellPanels: { feature: 'notifications' | 'sidenav'; icon: string; label: TextKey }[] = [
  { feature: 'notifications', icon: 'notifications', label: 'conference.notifications' },
  { feature: 'sidenav', icon: 'menu', label: 'conference.main-menu' },
];

/** The ways to the shell's panels, and below them the call's time. */
export function TopRightMenu() {
  const { platformService } = useWidgets();
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const { call } = useWidgetsState(conferenceSlice.of);
  return (
    <div className="top-right-menu">
      {!platformService.isSmartGlasses() && (
        <FloatingToolbar position="top-right">
          {shellPanels.map(({ feature, icon, label }) => (
            <ControlButton
              key={feature}
              icon={icon}
              label={t(label)}
              onClick={() =>
                sendConferenceAction({ name: 'feature', params: { feature, open: true }, destination: 'me' })
              }
            />
          ))}
        </FloatingToolbar>
      )}
      <CallTimer time={call.time} isRecording={isRecorded(call)} />
    </div>
  );
}

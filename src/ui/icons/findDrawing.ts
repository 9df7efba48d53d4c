import type { ComponentType, SVGProps } from 'react';

import { codeInTime } from '../../shared/loadCode.ts';

export type Drawing = ComponentType<SVGProps<SVGSVGElement>>;

const callIcons = () => import('./callIcons.tsx');

/** Each drawing is loaded when it is first shown. */
export const drawings: Record<string, () => Promise<Drawing>> = {
  'Ar.svg': async () => (await import('./ArIcon.tsx')).ArIcon,
  'ArOff.svg': async () => (await import('./ArOffIcon.tsx')).ArOffIcon,
  'Assignment.svg': async () => (await callIcons()).AssignmentIcon,
  'Cad.svg': async () => (await import('./CadViewerIconSvg.tsx')).CadViewerIconSvg,
  'Camera.svg': async () => (await import('./CameraIcon.tsx')).CameraIcon,
  'CameraUnavailable.svg': async () => (await callIcons()).CameraUnavailableIcon,
  'Chat.svg': async () => (await import('./ChatIcon.tsx')).ChatIcon,
  'ConnectWithoutContact.svg': async () => (await import('./RemoteServiceIcon.tsx')).RemoteServiceIcon,
  'Group.svg': async () => (await callIcons()).GroupIcon,
  'GroupAdd.svg': async () => (await callIcons()).GroupAddIcon,
  'Instruction.svg': async () => (await import('./WidgetsIcon.tsx')).WidgetsIcon,
  'Menu.svg': async () => (await callIcons()).MenuIcon,
  'Mic.svg': async () => (await callIcons()).MicIcon,
  'MicOff.svg': async () => (await callIcons()).MicOffIcon,
  'NoSignal.svg': async () => (await callIcons()).NoSignalIcon,
  'Notifications.svg': async () => (await callIcons()).NotificationsIcon,
  'Pan.svg': async () => (await import('./HandIcon.tsx')).HandIcon,
  'PanOff.svg': async () => (await import('./HandOffIcon.tsx')).HandOffIcon,
  'ParticipantError.svg': async () => (await import('./ParticipantErrorIcon.tsx')).ParticipantErrorIcon,
  'ScreenShare.svg': async () => (await callIcons()).ScreenShareIcon,
  'Snapshot.svg': async () => (await import('./SnapshotIcon.tsx')).SnapshotIcon,
  'StopScreenShare.svg': async () => (await callIcons()).StopScreenShareIcon,
  'Videocam.svg': async () => (await callIcons()).VideocamIcon,
};

/** The system's own drawing of that file name, or nothing: then a symbol of the icon font takes its place. */
export async function findDrawing(name: string): Promise<Drawing | undefined> {
  const load = drawings[name];
  return load && codeInTime(load()).catch(() => undefined);
}

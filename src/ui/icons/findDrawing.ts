import type { ComponentType, SVGProps } from 'react';

export type Drawing = ComponentType<SVGProps<SVGSVGElement>>;

/** Each drawing is loaded when it is first shown. */
export const drawings: Record<string, () => Promise<Drawing>> = {
  'Ar.svg': async () => (await import('./ArIcon.tsx')).ArIcon,
  'ArOff.svg': async () => (await import('./ArOffIcon.tsx')).ArOffIcon,
  'Cad.svg': async () => (await import('./CadViewerIconSvg.tsx')).CadViewerIconSvg,
  'Camera.svg': async () => (await import('./CameraIcon.tsx')).CameraIcon,
  'Chat.svg': async () => (await import('./ChatIcon.tsx')).ChatIcon,
  'ConnectWithoutContact.svg': async () => (await import('./RemoteServiceIcon.tsx')).RemoteServiceIcon,
  'Instruction.svg': async () => (await import('./WidgetsIcon.tsx')).WidgetsIcon,
  'Pan.svg': async () => (await import('./HandIcon.tsx')).HandIcon,
  'PanOff.svg': async () => (await import('./HandOffIcon.tsx')).HandOffIcon,
  'ParticipantError.svg': async () => (await import('./ParticipantErrorIcon.tsx')).ParticipantErrorIcon,
  'Snapshot.svg': async () => (await import('./SnapshotIcon.tsx')).SnapshotIcon,
};

/** The system's own drawing of that file name, or nothing: then a symbol of the icon font takes its place. */
export async function findDrawing(name: string): Promise<Drawing | undefined> {
  return drawings[name]?.().catch(() => undefined);
}

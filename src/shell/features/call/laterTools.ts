import { fetchAhead } from '../../../shared/fetchAhead.ts';
import type { Platform } from '../../core/platform.ts';

/** What members open during a call, the most wanted first. The 3D viewer is too large to fetch it for nobody. */
const tools = [
  () => import('../collaboration/CallBelowTool.tsx'),
  () => import('../whiteboard/dialog/showBoard.ts'),
  () => import('../snapshot/SnapshotDialog.tsx'),
  () => import('../../frame/navigation/SideNavigation.tsx'),
  () => import('../../core/call/captureScreen.ts'),
  () => import('../../core/overlays/Confirm.tsx'),
  () => import('../../components/Themed.tsx'),
  () => import('../collaboration/viewers/PdfViewerDialog.tsx'),
  () => import('../collaboration/viewers/VideoSessionPlayerDialog.tsx'),
  () => import('../remoteSettings/RemoteSettings.tsx'),
  () => import('../audioOptions/AudioOptions.tsx'),
  () => import('../devices/SelectMediaDevices.tsx'),
  () => import('../quality/ConnectionSettings.tsx'),
  () => import('../contacts/ContactsDialog.tsx'),
  () => import('../notifications/NotificationCenter.tsx'),
  () => import('../files/manager/FileManager.tsx'),
  () => import('../files/preview/FilePreview.tsx'),
];

/** The returned function stops it. The phone apps carry all code, and fetch none. */
export const fetchTools = ({ isPhoneApp }: Pick<Platform, 'isPhoneApp'>) =>
  isPhoneApp ? undefined : fetchAhead(tools);

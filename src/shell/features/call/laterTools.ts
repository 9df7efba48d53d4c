import { fetchAhead } from '../../../shared/fetchAhead.ts';
import type { Platform } from '../../core/platform.ts';

const menu = () => import('../../frame/navigation/SideNavigation.tsx');
const question = () => import('../../core/overlays/Confirm.tsx');

/** The way to "Sign out", which has to stand before the line may go. */
export const fetchWayOut = () => Promise.all([menu(), question()]);

/**
 * What people open during a call, or when they have lost the line, the most wanted first. The 3D viewer is too large to
 * fetch it for nobody.
 */
const tools = [
  () => import('../collaboration/CallBelowTool.tsx'),
  () => import('../whiteboard/dialog/showBoard.ts'),
  () => import('../snapshot/SnapshotDialog.tsx'),
  menu,
  () => import('../../core/call/captureScreen.ts'),
  question,
  () => import('../../components/Themed.tsx'),
  () => import('../chat/list/ChatPage.tsx'),
  () => import('../chat/list/ChatsDialog.tsx'),
  () => import('../chat/view/ChatDialog.tsx'),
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

import type { BuildProfile } from '../../core/buildProfile.ts';

type MenuLists = BuildProfile['features']['sidenav'];

const usualLists: MenuLists = {
  moduleList: [
    'REMOTE_SERVICE',
    'CHAT',
    'CONTACTS',
    'CALL_HISTORY',
    'FILE_MANAGER',
    'CAD_MANAGER',
    'INSTRUCTIONS',
    'TRAINING',
    'SCHEDULING',
    'PRODUCTS',
    'EMPTY_WHITEBOARD',
  ],
  settingModuleList: ['LANGUAGE_SELECTION', 'ACCOUNT_SETTINGS', 'PERIPHERAL_SETTINGS', 'CONNECTION_SETTINGS'],
  spacerModuleList: ['ANNOUNCEMENTS', 'INFORMATION_CENTER', 'LOGOUT'],
  bottomModuleList: ['COOKIE', 'HELP_SYSTEM', 'LEGAL_NOTICE', 'PRIVACY_POLICY'],
};

const usualBottomBar = ['DASHBOARD', 'REMOTE_SERVICE', 'CHAT', 'CONTACTS'];

const orElse = (own: string[], usual: string[]) => (own.length > 0 ? own : usual);

/** Whether a menu entry stands with the legal texts. */
const isText = (id: string): boolean => id === 'PRIVACY_INFORMATION';

/** What the menu offers, in its order: the build's own lists, and the usual ones where it has none. */
export function menuLists(own: MenuLists, added: string[] = []): MenuLists {
  const addedTexts = added.filter(isText);
  const addedTools = added.filter((id) => !isText(id));
  return {
    moduleList: [...new Set([...orElse(own.moduleList, usualLists.moduleList), ...addedTools])],
    settingModuleList: orElse(own.settingModuleList, usualLists.settingModuleList),
    spacerModuleList: orElse(own.spacerModuleList, usualLists.spacerModuleList),
    bottomModuleList: [
      ...new Set([...orElse(own.bottomModuleList, usualLists.bottomModuleList), ...addedTexts]),
    ],
  };
}

export const bottomBarList = (own: string[]): string[] => orElse(own, usualBottomBar);

const servicePages = ['GET_SERVICE', 'PROVIDE_SERVICE'];
const serviceEntries = [...servicePages, 'REMOTE_SERVICE'];

/** One entry stands for both sides of a service session: experts give it, everybody else gets it. */
export const targetOf = (id: string, role: string | undefined): string =>
  id !== 'REMOTE_SERVICE' ? id : role === 'expert' ? 'PROVIDE_SERVICE' : 'GET_SERVICE';

export const isActiveEntry = (id: string, current: string | null): boolean =>
  current === id || (serviceEntries.includes(id) && servicePages.includes(current ?? ''));

export interface MenuSituation {
  isLoggedIn: boolean;
  isConferencePage: boolean;
  isInCall: boolean;
  /** How many are in the call. */
  members: number;
  /** A recording waits for somebody's consent, or the 3D viewer is open. */
  isWhiteboardBlocked: boolean;
  /** The person's role in the call is a restricted one. */
  isRestricted: boolean;
}

const needCompany = ['SCHEDULING', 'ACCOUNT_SETTINGS', 'BROWSER_SCREEN_SHARE', 'SCREEN_SHARE'];

const needFullRole = ['BROWSER_SCREEN_SHARE', 'REMOTE_SETTINGS', 'EMPTY_WHITEBOARD'];

/** Guests draw in a call only. */
export const isHiddenEntry = (id: string, situation: MenuSituation): boolean =>
  (id === 'EMPTY_WHITEBOARD' && !situation.isConferencePage && !situation.isLoggedIn) ||
  (needFullRole.includes(id) && situation.isRestricted);

export function isDisabledEntry(id: string, situation: MenuSituation): boolean {
  const { isInCall, members, isWhiteboardBlocked } = situation;
  if (needCompany.includes(id)) return isInCall && members < 2;
  if (serviceEntries.includes(id)) return isInCall;
  return id === 'EMPTY_WHITEBOARD' && isWhiteboardBlocked;
}

const SLOT_WIDTH = 80;

/** How many buttons fit side by side; half a button still finds its place. */
export const slotsIn = (width: number, slotWidth = SLOT_WIDTH): number => Math.round(width / slotWidth);

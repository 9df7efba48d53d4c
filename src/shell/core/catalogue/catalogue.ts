import { assignDeep } from '../assignDeep.ts';
import type { BuildProfile } from '../buildProfile.ts';
import type { FeatureDefinition, InterceptorTools } from './feature.ts';

const page = { state: { isEnabled: true } };
/** Counts as a page, but has none: opening it leads to the start page. */
const withoutOwnPage = { state: { isEnabled: true, name: 'DASHBOARD' } };
const dialog = { dialog: { isEnabled: true } };
const signedIn = { hasToBeAuthenticated: true };
const signedOut = { hasToBeAuthenticated: '!false' };
const inCall = { hasToBeInState: ['CONFERENCE'] };
const outsideCalls = { mustNotBeInState: ['CONFERENCE'] };
const administration = { ...signedIn, hasToBeRole: ['admin'], hasToBeInState: ['admin'] };

/** Leaving the page would end the call, so the products come to it. */
function showProductsInCall({ callControl, rcDialog }: InterceptorTools): boolean {
  if (callControl.getCallID() === '') return true;
  rcDialog.show('/products', { fullscreen: true, title: 'feature.title.products' }).catch(() => {});
  return false;
}

/** Asks the whiteboard's service for an empty board. It opens the dialog here and for everybody else in the call. */
function startWhiteboard({ broadcasts }: InterceptorTools): boolean {
  broadcasts.send('callControl:START:whiteboard:empty');
  return false;
}

/**
 * Everything that a person can open, and what other code only asks about (no page, no dialog). What an entry leaves
 * out is in `defaults`.
 */
const builtIn: Record<string, Partial<FeatureDefinition>> = {
  ADMIN: {
    name: 'Administration',
    i18n: 'feature.title.administration',
    icon: 'action:admin_panel_settings',
    ...page,
    ...signedIn,
    hasToBeRole: ['admin'],
  },
  ANNOUNCEMENTS: {
    description: 'feature.description.announcements',
    icon: 'navigation:campaign',
    ...dialog,
    params: { localAnnouncements: null, localTarget: null },
  },
  AR_MODE: { name: 'AR Mode', icon: 'action:view_in_ar', ...inCall },
  AUDIO_OPTIONS: { icon: 'assets/icons/audio_options.svg', ...dialog, ...inCall },
  AVAILABILITY: {
    i18n: '',
    description: '',
    icon: 'navigation:campaign',
    dialog: { isEnabled: true, escapeToClose: false },
    ...signedIn,
    ...outsideCalls,
  },
  CALL_IN: { name: null, i18n: '', icon: null, ...inCall },
  CONTACTS: {
    icon: 'communication:contacts',
    ...page,
    ...dialog,
    ...signedIn,
    ...outsideCalls,
    params: { room: null },
  },
  COOKIE: {
    name: 'Cookie information',
    icon: 'content:policy',
    ...dialog,
    params: { localContent: 'cookie' },
  },
  CONTENT_MANAGEMENT: {
    name: 'Content management',
    icon: 'editor:insert_drive_file',
    hasToBeRole: ['admin'],
    hasToBeInState: ['admin'],
  },
  DASHBOARD: { icon: 'action:home', ...page },
  FILE_MANAGER: {
    icon: 'file:folder',
    dialog: { isEnabled: true, fullscreen: true, escapeToClose: false },
    ...signedIn,
    params: { openView: null },
  },
  INVITE: {
    icon: 'communication:contacts',
    ...dialog,
    ...signedIn,
    hasToBeRole: ['expert'],
    ...inCall,
    params: { room: null, userToCall: false },
  },
  INSTRUCTIONS: {
    description: 'feature.description.instructions',
    ...page,
    ...signedIn,
    ...outsideCalls,
  },
  INSTRUCTIONS_CARE: {
    name: 'Instruction care',
    description: 'feature.description.instructions',
    ...withoutOwnPage,
    ...signedIn,
    ...outsideCalls,
  },
  TRAINING: {
    description: 'feature.description.training',
    icon: 'module:training',
    ...page,
    ...signedIn,
    ...outsideCalls,
  },
  TRAINING_CARE: {
    name: 'Training care',
    description: 'feature.description.training',
    icon: 'module:training',
    ...withoutOwnPage,
    ...signedIn,
    // For a technician it would put courses to look after in the place of their own.
    hasToBeRole: ['expert'],
    ...outsideCalls,
  },
  SCHEDULING: {
    description: 'feature.description.scheduling',
    icon: 'module:scheduling',
    ...page,
    ...signedIn,
    ...outsideCalls,
  },
  SCHEDULING_JOIN: {
    name: 'Join',
    i18n: 'feature.title.join',
    description: 'feature.description.join',
    icon: 'module:scheduling',
    ...page,
    ...outsideCalls,
  },
  PRODUCTS: {
    description: 'feature.description.products',
    icon: 'module:products',
    ...page,
    ...signedIn,
    interceptor: showProductsInCall,
  },
  PRODUCTS_CARE: {
    name: 'Product care',
    description: 'feature.description.products',
    icon: 'module:products',
    ...withoutOwnPage,
    ...signedIn,
    ...outsideCalls,
  },
  GET_SERVICE: {
    description: 'feature.description.get_service',
    icon: 'module:get_service',
    ...page,
    ...outsideCalls,
  },
  PROVIDE_SERVICE: {
    description: 'feature.description.provide_service',
    icon: 'action:build',
    ...page,
    ...signedIn,
    hasToBeRole: ['expert'],
    ...outsideCalls,
    hasToBePlatform: ['!vuzix'],
  },
  EMPTY_WHITEBOARD: { name: 'Whiteboard', i18n: 'feature.title.whiteboard', icon: 'image:brush' },
  WHITEBOARD: { icon: 'image:brush', ...dialog, ...inCall, interceptor: startWhiteboard },
  CONFERENCE: { icon: 'av:videocam', ...page },
  LOBBY: {
    description: 'feature.description.lobby',
    icon: 'notification:phone_in_talk',
    state: { isEnabled: true, name: 'CONTACTS' },
    ...signedIn,
    hasToBeRole: ['EXPERT'],
    ...outsideCalls,
    params: { view: 'contacts', selectMode: true, selectType: 'lobby' },
  },
  CALL_HISTORY: { icon: 'action:history', ...dialog, ...signedIn },
  APPLICATION_SETTINGS: { icon: 'action:settings', ...withoutOwnPage, ...dialog, ...signedIn },
  CONNECTION_SETTINGS: { icon: 'notification:wifi', ...dialog },
  PERIPHERAL_SETTINGS: { icon: 'action:settings', ...dialog },
  LOGIN: { description: 'feature.description.login', icon: 'action:login', ...page, ...signedOut },
  LOGOUT: { icon: 'action:logout', ...withoutOwnPage, hasToBeAuthenticated: 'true' },
  REMOTE_SETTINGS: {
    icon: 'action:settings_remote',
    ...dialog,
    ...signedIn,
    hasToBeCallRole: ['RECEIVER'],
    ...inCall,
    params: { permissionRequest: null },
  },
  ACCOUNT_SETTINGS: { name: 'User Profile', icon: 'social:person', ...dialog, ...signedIn, ...outsideCalls },
  USAGE_ANALYSIS: { icon: 'device:data_usage', ...withoutOwnPage, ...administration },
  CHAT: {
    description: 'feature.description.chat',
    icon: 'communication:chat',
    ...page,
    dialog: { isEnabled: true, fullscreen: true },
    ...signedIn,
    hasToBePlatform: ['!vuzix'],
    params: { localNavItem: 'conversations', localMode: '' },
  },
  CAD_VIEWER: {
    name: '3D Viewer',
    icon: 'module:cad_viewer',
    dialog: { isEnabled: true, fullscreen: true, escapeToClose: false },
  },
  CAD_MANAGER: {
    name: '3D Manager',
    description: 'feature.description.cad_manager',
    icon: 'module:cad_viewer',
    dialog: { isEnabled: true, fullscreen: true, escapeToClose: false },
    ...signedIn,
  },
  SPLITVIEW: {
    icon: 'features:splitview',
    ...withoutOwnPage,
    ...dialog,
    ...inCall,
    params: { isSideNav: true },
  },
  SNAPSHOT: {
    i18n: 'feature.title.snapshit',
    icon: 'communication:snapshot',
    ...inCall,
    params: { isSideNav: false },
  },
  NOTIFICATION_CENTER: { icon: 'social:notifications', ...signedIn, hasToBePlatform: ['!vuzix'] },
  LEGAL_NOTICE: {
    i18n: 'feature.title.legal',
    icon: 'content:policy',
    ...dialog,
    params: { localContent: 'legal_notice' },
  },
  PRIVACY_POLICY: {
    i18n: 'feature.title.privacy',
    icon: 'content:policy',
    ...dialog,
    params: { localContent: 'privacy' },
  },
  PRIVACY_INFORMATION: { icon: 'content:policy', dialog: { isEnabled: true, fullscreen: true } },
  INFORMATION_CENTER: { icon: 'action:info_outline', ...dialog, params: { data: null } },
  PROBLEM_REPORT: {
    name: 'Problem report',
    description: 'feature.description.problem_report',
    icon: 'action:report_problem',
  },
  BROWSER_NOT_SUPPORTED: { icon: null, ...page },
  PERMISSIONS_NOT_GRANTED: {
    description: 'feature.description.permissions_not_granted',
    icon: null,
    ...page,
  },
  OTHER_INSTANCE_LOGGED_IN: { icon: null, ...page },
  QR_CODE_SCANNER: {
    name: 'QR Code Scanner',
    i18n: 'feature.title.qrscanner',
    description: 'feature.description.qrscanner',
    icon: 'device:qrscanner',
    ...page,
    hasToBePlatform: ['ANDROID', 'IOS', 'MOBILEBROWSER'],
  },
  JOIN: { name: 'Join Service Session', i18n: 'feature.title.join', icon: null, ...page },
  BROWSER_SCREEN_SHARE: {
    i18n: 'feature.title.screen_share',
    icon: 'communication:screen_share',
    ...inCall,
    hasToBePlatform: ['WEB'],
  },
  LANGUAGE_SELECTION: { name: 'Select Language', icon: 'action:language', ...dialog, ...signedOut },
  MACHINE_TYPES: { icon: 'maps:category', ...administration },
  MACHINE_CUSTOM_FIELDS: { name: 'Custom fields for machines', icon: 'action:label', ...administration },
  MACHINES: {
    icon: 'maps:local_laundry_service',
    ...administration,
    dependents: ['MACHINE_TYPES', 'MACHINE_CUSTOM_FIELDS'],
  },
  SSO: { name: 'Single Sign-On', icon: 'file:cloud', ...administration },
  LDAP: { name: 'Federation', icon: 'file:cloud_done', ...administration },
  WEBHOOKS: { icon: 'action:sync_alt', ...administration },
  CATALOGUE: { description: 'feature.description.catalogue', icon: 'module:catalogue' },
  ERROR: { description: 'feature.description.error', icon: 'alert:error', ...page },
  SKILLS: { icon: 'action:label', ...signedIn },
  CONNECTIONTEST: {
    name: 'Connection Test',
    description: 'feature.description.connectiontest',
    icon: 'hardware:computer',
    dialog: { isEnabled: true, fullscreen: true },
    ...signedIn,
    ...outsideCalls,
  },
  HELP_SYSTEM: {
    name: 'HELP_SYSTEM',
    description: 'feature.description.help_system',
    icon: 'action:help',
    dialog: { isEnabled: true, fullscreen: true },
    ...signedIn,
    params: { helpsystemUrl: null },
  },
  SOUND: { name: 'SOUND', description: 'feature.description.sound', icon: 'av:volume_up' },
  RECORDING_ELECTRON: {
    name: 'RECORDING_ELECTRON',
    i18n: 'feature.title.recording',
    description: 'feature.description.recording',
    icon: 'toggle:radio_button_checked',
    ...inCall,
    hasToBePlatform: ['ELECTRON'],
  },
  RECORDING_BROWSER: {
    name: 'RECORDING_BROWSER',
    i18n: 'feature.title.recording',
    description: 'feature.description.recording',
    icon: 'toggle:radio_button_checked',
    ...inCall,
    hasToBePlatform: ['WEB'],
  },
  RESET_PASSWORD: {
    name: 'RESET_PASSWORD',
    description: 'feature.description.reset_password',
    icon: 'action:lock_reset',
    ...page,
    ...signedOut,
    ...outsideCalls,
    params: { email: '' },
  },
  UPDATE_REQUIRED: { name: 'Update required', icon: 'alert:warning', ...page },
  REMOTE_SERVICE: { description: 'feature.description.remote_service', icon: 'module:get_service' },
  TERMS_OF_USE: { name: 'Terms of Use', icon: null, ...dialog, params: { localContent: 'terms_of_use' } },
};

const defaults = (id: string): FeatureDefinition => ({
  id,
  name: id
    .toLowerCase()
    .replaceAll('_', ' ')
    .replace(/\b\w/g, (letter) => letter.toUpperCase()),
  i18n: `feature.title.${id.toLowerCase()}`,
  description: null,
  icon: 'device:widgets',
  hasToBeAuthenticated: false,
  hasToBeRole: null,
  hasToBeCallRole: null,
  hasToBeInState: null,
  mustNotBeInState: null,
  hasToBePlatform: null,
  state: null,
  dialog: null,
  interceptor: null,
  params: null,
  dependents: null,
});

/** The catalogue with a build's own definitions laid over it, field by field. */
export function buildCatalogue(custom: BuildProfile['features']['custom']): Map<string, FeatureDefinition> {
  const blank = Object.fromEntries(Object.keys(builtIn).map((id) => [id, defaults(id)]));
  const own = Object.fromEntries(custom.map((definition) => [definition.id, definition]));
  return new Map(Object.entries(assignDeep(assignDeep(blank, builtIn), own)));
}

/** What every client has, whatever the server says; the rest comes with the user's team. */
export const alwaysEnabledFeatures = [
  'ACCOUNT_SETTINGS',
  'ADMIN',
  'ANNOUNCEMENTS',
  'AUDIO_OPTIONS',
  'AVAILABILITY',
  'BROWSER_NOT_SUPPORTED',
  'BROWSER_SCREEN_SHARE',
  'CALL_HISTORY',
  'CONFERENCE',
  'CONNECTION_SETTINGS',
  'CONTACTS',
  'CONTENT_MANAGEMENT',
  'COOKIE',
  'DASHBOARD',
  'EMPTY_WHITEBOARD',
  'ERROR',
  'FILE_MANAGER',
  'GET_SERVICE',
  'INFORMATION_CENTER',
  'INVITE',
  'JOIN',
  'LANGUAGE_SELECTION',
  'LEGAL_NOTICE',
  'LOBBY',
  'LOGIN',
  'LOGOUT',
  'NOTIFICATION_CENTER',
  'PERIPHERAL_SETTINGS',
  'PERMISSIONS_NOT_GRANTED',
  'PRIVACY_INFORMATION',
  'PRIVACY_POLICY',
  'PROBLEM_REPORT',
  'PROVIDE_SERVICE',
  'QR_CODE_SCANNER',
  'RECORDING_BROWSER',
  'RECORDING_ELECTRON',
  'REMOTE_SERVICE',
  'REMOTE_SETTINGS',
  'RESET_PASSWORD',
  'SCHEDULING_JOIN',
  'SNAPSHOT',
  'SOUND',
  'TERMS_OF_USE',
  'UPDATE_REQUIRED',
  'WHITEBOARD',
  'CONNECTIONTEST',
];

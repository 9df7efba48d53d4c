/**
 * What the shell's services offer each other. Each is made once, in `shell/start.ts`, by a `create…` function that
 * takes the few it needs (`Pick<…>` where a part is enough). Screens reach them through `useShell()`.
 */
import type { ComponentType } from 'react';

import type { AnnouncementForm, AnnouncementRecord } from '../../protocol/announcements.ts';
import type { AvailabilityRecord } from '../../protocol/availability.ts';
import type { AvailableDevices, LiveSocket, MediaConstraintsUpdate } from '../../protocol/bridge.ts';
import type { CallRole, FsInformation } from '../../protocol/calls.ts';
import type { ChatMessage } from '../../protocol/chat.ts';
import type { ClientConfig, Party, Versions } from '../../protocol/connection.ts';
import type { ContactRecord } from '../../protocol/contacts.ts';
import type { FileConfig, FileRecord } from '../../protocol/files.ts';
import type { NotificationRecord } from '../../protocol/notifications.ts';
import type { ProblemReport, SpeedTestResults, VersionInformation } from '../../protocol/problemReports.ts';
import type { SsoProvider, UserRecord } from '../../protocol/user.ts';
import type { Events } from '../../shared/events.ts';
import type { TextPart } from '../../shared/links.ts';
import type { Readable } from '../../shared/state.ts';
import type { ReadText } from '../../shared/texts.ts';
import type english from '../texts/en.json';
import type { Host, ShareOptions, UpdateConfiguration } from './host/host.ts';
import type { Passing } from './overlays/passing.ts';

/** Where the client runs; computed once from the user agent. */
export interface Platform {
  iOS: boolean;
  android: boolean;
  isPhoneApp: boolean;
  iOSApp: boolean;
  androidApp: boolean;
  desktopApp: boolean;
  /** Any smart glasses. */
  vuzix: boolean;
  hmt1: boolean;
  chrome: boolean;
  chromeMobile: boolean;
  safari: boolean;
  safariMobile: boolean;
  iPadSafari: boolean;
  webViewVersion: number;
  iOSVersion: number;
  getPlatform(): 'ios' | 'android' | 'desktop' | 'smartglasses' | 'web';
}

/** A call that a push message brought before the server's own signalling; empty when none is pending. */
export interface CallTrigger {
  id: string;
  name: string;
  accepted: boolean;
  /** The person answered; the answer may be sent. */
  ready: boolean;
}

/** What the page holds from before the shell's services exist: push messages and launch links arrive that early. */
export interface PageRecords {
  deviceReady: { ready: boolean };
  noxaAppStarted: boolean;
  notifications: { pushToken: string; pushType: string };
  intent: { type: string; body: any };
  callTrigger: CallTrigger | null;
  launchurl: string;
}

/** A device as the settings keep it; the empty text stands for none. */
export type StoredDevice = { deviceId: string; label: string; id?: string; facing?: string } | '';

export interface StoredSettings {
  storageVersionCounter: number;
  appVersion: string;
  devicesSaved: boolean;
  developmentMode: boolean;
  previouslyUsedServiceIds: string[];
  pushInfo: { pushToken: string; pushType: string; device: string } | null;
  possibleFacingModes: string[];
  serviceId: string | null;
  servicePassword: string | null;
  serviceToken: string;
  selectedLanguage: string;
  selectedScreen: string;
  selectedScreenName: string;
  selectedCamera: StoredDevice;
  selectedMicrophone: StoredDevice;
  selectedOutput: StoredDevice;
  selectedFacingMode: 'user' | 'environment' | '';
  tempSelectedCamera: StoredDevice;
  tempSelectedMicrophone: StoredDevice;
  speedTestCompleted: boolean | '';
  credentials: { hostname: string };
  token: string | null;
  theme: 'light' | 'dark';
  features: string[] | null;
  torchConstraints: unknown[];
  versions?: Versions;
  config?: ClientConfig;
  loggedViaSSO?: number;
  previousFeature?: { feature: string; params: Record<string, unknown>; url: string | null; time: number };
  autoUpdatePath?: string;
  banner?: boolean;
  cookie?: boolean;
  systemSounds?: boolean;
  qualitySettings?: Record<string, unknown>;
}

export interface RuntimeFlags {
  showOfflineDialog: boolean;
  freshStart: boolean;
  speedTestCompleted: boolean;
  appReady: boolean;
  hostnameMissmatch: boolean;
}

export interface BuildProfile {
  name: string;
  scheme: string;
  ios: string;
  android: string;
  androidAPK: string;
  windows: string;
  macos: string;
  slogan: string;
  claim: boolean;
  banner: {
    enabled: boolean;
    closable: boolean;
    aspect: string;
    title: { text: string; color: string };
    subTitle: { text: string; color: string };
    background: { color: string; image: string };
  };
  splashscreen: {
    enabled: boolean;
    media: { type: string; video: { src: string; muted: boolean; loop: boolean }; image: { src: string } };
    text: { title: { text: string }; subTitle: { text: string } };
    duration: number | '';
    fade: boolean;
    showOn: string[];
  };
  update: { enabled: boolean; path: string };
  features: {
    custom: ({ id: string } & Record<string, unknown>)[];
    disabled: string[];
    dashboard: { disabled: string[] };
    navbar: { additional_top: string[]; bottom: string[] };
    sidenav: {
      moduleList: string[];
      settingModuleList: string[];
      spacerModuleList: string[];
      bottomModuleList: string[];
    };
  };
}

/** The one settings service. A field written to `data` is kept on the device at once. */
export interface Storage {
  data: StoredSettings;
  get<K extends keyof StoredSettings>(key: K): StoredSettings[K];
  set<K extends keyof StoredSettings>(key: K, value: StoredSettings[K]): void;
  remove(key: keyof StoredSettings): void;
  getDefaults(): StoredSettings;
  resetDefaults(): void;
  getSelectedCamera(): StoredDevice;
  getSelectedMicrophone(): StoredDevice;
  updatePushInfo(callback?: () => void): void;
  resetPushInfo(): void;
  app: BuildProfile;
  versions: Versions;
  fsConfig: FsInformation;
  states: RuntimeFlags;
  logging: { levels: string[]; disable: boolean };
  platforms: { supported: string[] };
  features: {
    state: { default: { all: string } };
    url: { default: { all: string; vuzix: string } };
    orientationLock: string[];
  };
  socket: { transports: string[] };
}

export interface AppState {
  offline: boolean;
  registered: boolean;
  inIntent: boolean;
  lowPowerMode: boolean;
}

export type AppEvent =
  | 'ready'
  | 'afterUpdate'
  | 'resume'
  | 'pause'
  | 'stop'
  | 'permissionsGranted'
  | 'resize'
  | 'orientation'
  | 'blur'
  | 'focus'
  | 'connect'
  | 'disconnect'
  | 'reconnect'
  | 'register'
  | 'locationchange'
  | 'hostnamemissmatch'
  | 'fsconfig'
  | 'config'
  | 'languagechange'
  | 'offline'
  | 'online'
  | 'audioroute-changed'
  | 'theme-changed';

/** The application service: event bus, languages, themes and small shared utilities. */
export interface App {
  onEvent(name: AppEvent, listener: (payload?: any) => void): void;
  removeEvent(name: AppEvent, listener: (payload?: any) => void): void;
  trigger(name: AppEvent, payload?: unknown): void;
  reload(): void;
  resetLocalAppSettings(): void;
  setLanguage(language?: { code: string }): void;
  getLanguages(): { name: string; code: string }[];
  getLanguage(): string;
  translate(key: string, parameters?: Record<string, unknown>): Promise<string>;
  uuid(): string;
  state: AppState;
  /** Tells of every change of `state`, for screens. */
  stateChanges: Readable<AppState>;
  keepAlive(): void;
  allowSleep(): void;
  colors(options?: Record<string, unknown>): unknown[];
  setTitle(text?: string): void;
  theme(name?: string): 'light' | 'dark';
  themes(): string[];
  hideBackground(): void;
  resetBackground(): void;
  canShare(): boolean;
  share(options: ShareOptions): void;
  objectToQueryString(record: Record<string, unknown>): string;
  urlify(text?: string): TextPart[];
  copy(text: string, event?: { target: EventTarget | null }): void;
  config: ClientConfig;
  checkLowPowerMode(): Promise<boolean>;
  toLocaleString(value: unknown, options?: Intl.DateTimeFormatOptions): unknown;
  toLocaleDateString(value: unknown, options?: Intl.DateTimeFormatOptions): unknown;
  setMetaThemeColor(color?: string): void;
  overrideSink(force: boolean): void;
}

/** The current language's texts. `t` draws at once; screens draw again on `changes`. */
export interface Texts {
  /** Values go by name: `t(key, { name })` fills `{{name}}`. */
  t: ReadText<typeof english>;
  language: Readable<string>;
}

export type RouteParams = Record<string, unknown>;

export interface Transition {
  name: string;
  params: RouteParams;
}

/** Answers before a move: go on, stay, or go elsewhere; a promise holds the move meanwhile. */
export type Guard = (to: Transition) => true | false | Transition | Promise<true | false | Transition>;

/** The page that shows, by state name; see `routes.ts` for the table. */
export interface Router {
  current: Readable<Transition | null>;
  /** Resolves true when the page opened, false when it was refused or replaced by a later move. */
  go(name: string, params?: RouteParams, options?: { replace?: boolean }): Promise<boolean>;
  has(name: string): boolean;
  href(name: string, params?: RouteParams): string;
  before(guard: Guard): void;
  after(listener: (opened: Transition) => void): () => void;
  /** Opens what the page address names. Called once, when the services stand. */
  start(): void;
}

export interface HttpAnswer<T = any> {
  status: number;
  data: T;
}

export class HttpError extends Error {
  /** 0 when no answer came. */
  readonly status: number;
  readonly data: any;
  constructor(status: number, data: unknown, message = `HTTP ${status}`) {
    super(message);
    this.name = 'HttpError';
    this.status = status;
    this.data = data;
  }
}

/** REST calls of the shell. Paths begin with "/" and go to the configured server, with the sign-in token. */
export interface Http {
  request<T = any>(
    method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD',
    path: string,
    options?: {
      body?: unknown;
      signal?: AbortSignal;
      timeout?: number;
      /** The request goes on when the page is left. */
      keepalive?: boolean;
    },
  ): Promise<HttpAnswer<T>>;
}

type Log = (...values: unknown[]) => void;

export interface Logger {
  log: Log;
  info: Log;
  warn: Log;
  error: Log;
  dev: Log;
  table: Log;
  event: Log;
  custom(tag: string): Log;
  registerFrame(frame: HTMLIFrameElement): void;
  /** On a production server the console's lines go here; a problem report carries them. */
  jsLog: readonly string[];
}

export interface ToastRequest {
  /** A text key, or a text that stands as it is. */
  text: string;
  /** An icon of the icon set ("social:person") or the address of a picture. */
  icon?: string;
  type?: 'info' | 'warn' | 'error' | 'success';
  position?: { vertical: 'top' | 'bottom'; horizontal: 'left' | 'center' | 'right' };
  /** Selector of the element that a toast at the bottom stands above. */
  anchor?: string;
  /** How long it stays, in ms (3000 unless told); 0 until it is hidden. */
  delay?: number;
}

/** One short message at a time. */
export interface Toast {
  /** Returns the way to hide this message, which leaves a later one alone. */
  show(request: ToastRequest): () => void;
  hide(): void;
}

export type SoundName = 'ringtone' | 'outgoing_call' | 'notification';

export interface Sound {
  /** Does nothing while the person has sounds switched off. */
  play(name: SoundName, properties?: { loop?: boolean }): void;
  stop(name: SoundName): void;
  stopAll(): void;
  isMuted(): boolean;
  mute(): void;
  unmute(): void;
}

export interface Loader {
  show(text?: string): void;
  hide(): void;
}

export interface DialogOptions {
  fullscreen?: boolean;
  escapeToClose?: boolean;
  clickOutsideToClose?: boolean;
  /** May stand above another open dialog. */
  multiple?: boolean;
}

/** Every dialog component gets its values and two ways to end. */
export interface DialogProps<Result = unknown> {
  locals: Record<string, any>;
  close(result?: Result): void;
  cancel(reason?: unknown): void;
}

export interface Dialogs {
  /** Resolves with the result; rejects with the reason when dismissed. */
  show<Result = unknown>(
    dialog: ComponentType<DialogProps<Result>>,
    locals?: Record<string, unknown>,
    options?: DialogOptions,
  ): Promise<Result>;
  isOpen(): boolean;
  /** Dismisses every open dialog. */
  cancelAll(): void;
}

export interface Auth {
  login(credentials: { email: string; password: string }): Promise<UserRecord>;
  getActiveSSOs(): Promise<{ ssos: SsoProvider[]; onlySSO?: boolean; cordovaPrompt?: boolean }>;
  ssoLogin(name: string, type: string, closeCaption: string): Promise<UserRecord>;
  ssoLogout(type?: string, name?: string, address?: string): Promise<void>;
  logout(options?: { sso?: boolean }): Promise<void>;
  checkLoginInformation(): Promise<'ok' | 'error' | 'notLoggedIn'>;
  setAuthToken(token: string): Promise<void>;
  deleteLogin(token: string): Promise<void>;
  deleteAllLogins(): Promise<void>;
  /** The signed-in user, or `{}`; a guest who joins a call has an e-mail and a name only. */
  getCurrentUser(): Partial<UserRecord>;
  setCurrentUser(user: Partial<UserRecord>): void;
  user: Readable<Partial<UserRecord>>;
  isLoggedIn(): boolean;
  isLoggedInAsync(): Promise<boolean>;
  isAdmin(): boolean;
  hasAdminPrivileges(): boolean;
  getRole(): string | undefined;
  getToken(): string | null;
  getServiceToken(): string;
  getServiceId(): string | null;
  resetLoginInformation(): void;
  getInitials(name?: string): string;
}

/** The shell's one socket; `emit` adds the current tokens. */
export interface Socket extends LiveSocket {
  connect(): unknown;
  disconnect(): unknown;
}

export interface ServiceInformation {
  serviceId: string;
  servicePassword: string;
  emailId?: string;
}

export interface Connection {
  serviceInformation: ServiceInformation;
  unregister(): void;
}

/** Carries the shell's messages to the widgets app in its frame, and back. */
export interface RcMessenger {
  /** A handler registered inside a ready hook ends with the hook, or is replaced at the next handshake. */
  on(eventName: string, handler: (content: any) => void): void;
  hasListener(eventName: string): boolean;
  send(eventName: string, content?: unknown): void;
  /** Runs at every handshake until the returned function is called: register a page's handlers there. */
  onReady(hook: () => void): () => void;
  /** Shakes hands with a frame that has loaded; false when no widgets app answers in it. */
  register(frame: HTMLIFrameElement): boolean;
}

export interface FeatureRecord {
  id: string;
  i18n: string | null;
  description: string | null;
  icon: string | null;
  params: Record<string, unknown> | null;
  isEnabled: boolean | null;
  isAccessable(): boolean;
}

export interface Visit {
  feature: string | null;
  params: RouteParams;
  url: string | null;
}

export interface Features {
  get(options?: { force?: boolean }): Promise<unknown>;
  getFeature(id: string): Partial<FeatureRecord> & Pick<FeatureRecord, 'isAccessable'>;
  getFeatures(ids: string[]): (Partial<FeatureRecord> & Pick<FeatureRecord, 'isAccessable'>)[];
  prepareEnabled(): Promise<void>;
  previous(params?: RouteParams): void;
  hasPrevious(): boolean;
  getPrevious(): Visit;
  getCurrent(): Visit;
  broadcastFeatures(): void;
  /** Opens the feature's page or dialog; false when it isn't accessible. */
  open(id: string, params?: RouteParams, asDialog?: boolean): boolean;
  isActive(id: string): boolean;
  isEnabled(id: string): boolean;
  hasEnabled(id: string, team: string): Promise<void>;
  start(): void;
  setFeatureMode(mode: string): void;
  getFeatureMode(): string;
  broadcastFeatureClose(name: string): void;
}

/** What a link brought along that opened the client. */
export interface LaunchParams {
  serviceId?: string | null;
  password?: string | null;
  /** A call, or a call and an invitation, joined by "/". */
  joinID?: string | null;
  joinPerIntent?: true;
  /** Of a password reset. */
  token?: string;
  /** What another system tells about the call. */
  refdata?: unknown;
  searchParams?: Record<string, unknown> | null;
}

export interface IntentState {
  state: string | null;
  params: LaunchParams;
}

/** Remembers the link that opened the client. */
export interface Intent {
  getIntentState(): IntentState;
  resetIntentState(): void;
  /** Opens this page in the installed app. */
  getIntentUrl(): string;
}

/** Lets the links in texts from the server lead out of the client, which stays where it is. */
export interface LinkService {
  /** For everything inside the selected elements, whatever is written into them later. */
  start(selector?: string): void;
}

export interface CallControl {
  /** Empty while no call runs. */
  getCallID(): string;
  getRole(): CallRole;
  setRole(role: CallRole): void;
  /** Enters a running call; the conference page opens when the server confirms it. */
  joinCall(call: Party & { callID: string }): void;
  /** Ends the call here at once, whatever the server does. */
  hangUp(): void;
  establishServiceSession(serviceId: string, password: string): void;
  getCallMembers?(): Party[];
  getIsCadViewerOpen?(): boolean;
  shareScreen?(): Promise<void>;
  /** Before the 3D viewer opens: in a call everybody sees this client's view. */
  startCAD?(): void;
  startModule?(module: string, data: unknown): void;
  /** `machine` is what the call is about. */
  openDialogAndCallUser?(contact: { name?: string; email: string }, machine?: Machine | null): void;
}

/** A recording begins when everybody in the call has agreed. */
export interface RecordingConsent {
  isOtherClientRequestingRecording(): boolean;
  isRequestingRecording(): boolean;
}

export interface Chat {
  unreadMessages: Readable<number>;
  /** The id of the chat that is open; empty when none is. */
  getActiveChat(): string;
  isMuted(chat: ChatMessage['chat']): boolean;
  setMessageRead(message: ChatMessage): void;
  openChatDialogWithMessage(message: ChatMessage): void;
  getDirectChatWithPartner(contact: Pick<ContactRecord, '_id'>): Promise<ChatReference>;
  getGroupChatWithPartners(group: ChatGroup): Promise<ChatReference>;
  openChatDialog(chat: ChatReference): void;
  /** Asks for the name of a new group; rejects when there shall be none. */
  nameGroup(group: ChatGroup): Promise<ChatGroup>;
}

export type ChatReference = NonNullable<ChatMessage['chat']>;

export interface ChatGroup {
  type: 'group';
  name: string;
  description: string;
  participants: readonly ContactRecord[];
}

/** Calls of several people that begin at once. */
export interface Lobby {
  create(participants: readonly ContactRecord[]): Promise<{ callID: string; defaultInvitationID: string }>;
  join(call: { callID: string; defaultInvitationID: string }): Promise<void>;
}

export interface Machine {
  _id: string;
}

export interface Machines {
  /** Rejects when there are none. */
  get(): Promise<readonly Machine[]>;
  /** Asks which one a call is about: null for none. Rejects when there shall be no call. */
  choose(machines: readonly Machine[]): Promise<Machine | null>;
}

/** Lets people into the running call who asked for it. */
export interface Participants {
  accept(email: string): Promise<void>;
}

/** The server's rules for uploads. */
export interface FileService {
  /** Null until the server has told them. */
  fileConfig: Readable<FileConfig | null>;
  getFileConfig(again?: boolean): Promise<FileConfig>;
}

export interface FilePreview {
  showPreview(
    inputs: { file: FileRecord; callReference: boolean; localFileId: string; isLocal: boolean },
    fullScreen: boolean,
  ): void;
}

export interface AnnouncementService {
  /** What the bar above the pages tells. */
  shown: Readable<readonly AnnouncementRecord[]>;
  getActive(signal?: AbortSignal): Promise<AnnouncementRecord[]>;
  /** Takes the bar away until there is news. */
  destroy(): void;
  openDialog(announcements: readonly AnnouncementRecord[], target?: AnnouncementRecord): Promise<void>;
  /** For administrators only, like all that follows. */
  getAll(signal?: AbortSignal): Promise<AnnouncementRecord[]>;
  get(id: string): Promise<AnnouncementRecord>;
  save(form: AnnouncementForm): Promise<AnnouncementRecord>;
  remove(ids: string[]): Promise<void>;
}

/** When people work and when they are away. Without a user it's about the one who is signed in. */
export interface Availability {
  isAway(user?: Pick<UserRecord, 'availability'>): boolean;
  isForwardingCalls(user?: Pick<UserRecord, 'availability'>): boolean;
  exceededWorkingHours(user?: Pick<UserRecord, 'availability'>): boolean;
  /** What isn't given stays. Resolves with what the server keeps now. */
  save(record: Partial<AvailabilityRecord>): Promise<UserRecord['availability']>;
  showPopup(): void;
  hidePopup(): void;
}

export interface NotificationService {
  /** The oldest first. */
  notifications: Readable<readonly NotificationRecord[]>;
  status: Readable<'loading' | 'ready' | 'failed'>;
  /** What just arrived, for a few seconds. */
  popUp: Pick<Passing<{ record: NotificationRecord }>, 'current' | 'fadeOut'>;
  /** Asks the server for the list. */
  initialize(): Promise<void>;
  /** The text key of the button that does what the notification is about; nothing while that isn't possible. */
  getAction(record: NotificationRecord): string | undefined;
  performAction(record: NotificationRecord): Promise<void>;
  markAsRead(record: NotificationRecord, reportChat?: boolean): Promise<void>;
  removeNotification(record: NotificationRecord): void;
  dismissAllNotifications(): void;
}

export type DeviceLists = Pick<
  AvailableDevices,
  'videoInputDevices' | 'audioInputDevices' | 'audioOutputDevices'
>;

export interface DetectDevices {
  /** Drops stored choices whose device is gone; false when there was one. */
  refreshAndValidateDevices(): Promise<boolean>;
  /** What can be chosen, "no camera" and "no microphone" included. Fills empty choices. */
  refreshDevices(): Promise<DeviceLists>;
}

/** Phones and tablets choose the camera by the side it looks to. */
export interface FacingMode {
  isUsingFacingMode(): boolean;
  isFacingModeSet(): boolean;
  isFrontFacing(): boolean;
  setFacingMode(mode: string): void;
}

/** The devices as the widgets app sees and changes them. */
export interface DeviceSettings {
  /** Answers `settings:refreshDevices`: the content of `settings:media-constraints`. */
  refresh(): Promise<MediaConstraintsUpdate>;
  /** Takes the content of `settings:saveDevices`. */
  save(
    choice?: Partial<Pick<StoredSettings, 'selectedCamera' | 'selectedMicrophone' | 'selectedOutput'>>,
  ): void;
  /** What the conference screen captures with: the content of `settings:media-constraints`. */
  constraints(): MediaConstraintsUpdate;
  /** The same with the devices that are there now, which browsers take their time to find. */
  forConference(): Promise<MediaConstraintsUpdate>;
}

export type Panel = 'navigation' | 'notifications';

/** The panels that slide over a page, one at a time: the menu and the notification centre. */
export interface Panels {
  open: Readable<Panel | null>;
  /** Something new waits in the notification centre (`notification:status`). */
  hasUnread: Readable<boolean>;
  toggle(panel: Panel): void;
  close(): void;
}

/** The line's quality, named after the mobile networks that reach it; empty until it is known. */
export type ConnectionType = '' | 'GPRS' | 'EDGE' | 'UMTS' | 'HSDPA' | 'LTE' | 'BEST';

export interface QOSProvider {
  /** Measures the line to the server and takes the class that it found. */
  performFullSpeedTest(): Promise<ConnectionType>;
  getConnectionType(): ConnectionType;
  setConnectionType(type: ConnectionType): void;
  /** Of the last full test; null until there is one. */
  getTestResults(): SpeedTestResults | null;
}

/** What a check for newer pages ended with; nothing on hosts that have their pages from a server. */
export type UpdateOutcome = 'Nothing to update.' | 'Update successfully installed.' | undefined;

/** Keeps the pages new that the phone apps carry. */
export interface VersionControl {
  /** What the host doesn't tell stays empty. */
  getVersion(): Promise<VersionInformation>;
  /** The version of a phone's system; null on other devices. */
  getOSVersion(): string | null;
  /** After an installation or an update, before the first use. */
  prepareApplicationData(): Promise<void>;
  /** Checks now, and whenever the app comes back to the front; resolves when the first check has ended. */
  start(): Promise<void>;
  /** One check at a time, for everybody who asks. */
  updateApp(): Promise<UpdateOutcome>;
  /** Takes the pages from another place. */
  changeCodePushConfig(configuration?: UpdateConfiguration): Promise<UpdateOutcome>;
}

/** Tells support what this client sees. */
export interface Report {
  get(): Promise<ProblemReport>;
  /** True when the server has it; the person is told either way. */
  send(comments?: string): Promise<boolean>;
}

/**
 * Messages between the shell's services and pages that don't know each other, named `<sender>:<event>`:
 * `AUTH:USER_LOGGED_IN`, `AUTH:RESET`, `features:updated`, `callControl:callEstablished`, `callControl:callEnded` …
 */
export type Broadcasts = Events;

export interface Shell {
  page: PageRecords;
  host: Host;
  platform: Platform;
  storage: Storage;
  app: App;
  texts: Texts;
  router: Router;
  http: Http;
  logger: Logger;
  toast: Toast;
  sound: Sound;
  loader: Loader;
  dialogs: Dialogs;
  auth: Auth;
  socket: Socket;
  connection: Connection;
  rcMessenger: RcMessenger;
  feature: Features;
  intent: Intent;
  linkService: LinkService;
  callControl: CallControl;
  detectDevices: DetectDevices;
  facingMode: FacingMode;
  deviceSettings: DeviceSettings;
  qosProvider: QOSProvider;
  versionControl: VersionControl;
  report: Report;
  panels: Panels;
  fileService: FileService;
  broadcasts: Broadcasts;
  notificationService: NotificationService;
  availability: Availability;
  announcementService: AnnouncementService;
  /** Optional services: without one, what needs it isn't offered. */
  chat?: Chat;
  lobby?: Lobby;
  machines?: Machines;
  participantsService?: Participants;
  filemanagerService?: FilePreview;
  recording?: RecordingConsent;
}

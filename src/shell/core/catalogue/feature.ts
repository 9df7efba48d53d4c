import { admits, admitsRole, isNamed } from '../../../shared/rules/admission.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Platform } from '../platform.ts';

/** One entry of the catalogue: who may use a feature, where, and how it opens. */
export interface FeatureDefinition {
  id: string;
  /** A short English label, for logs. */
  name: string | null;
  /** Text keys of the title and of a one-line description. */
  i18n: string | null;
  description: string | null;
  icon: string | null;
  /** true: signed in; "!false": only while nobody is; false: everybody. */
  hasToBeAuthenticated: boolean | string | null;
  hasToBeRole: string[] | null;
  hasToBeCallRole: string[] | null;
  hasToBeInState: string[] | null;
  mustNotBeInState: string[] | null;
  hasToBePlatform: string[] | null;
  /** Opens as a page; `name` where the page isn't called like the feature. */
  state: { isEnabled: boolean; name?: string } | null;
  /** Opens as a dialog, which a plugin brings. */
  dialog: { isEnabled: boolean; fullscreen?: boolean; escapeToClose?: boolean; multiple?: boolean } | null;
  /** Asked before it opens; false when it opened something else instead. */
  interceptor: ((tools: InterceptorTools) => boolean) | null;
  params: Record<string, unknown> | null;
  /** Ids that come with this one. */
  dependents: string[] | null;
}

export interface InterceptorTools {
  broadcasts: Pick<Broadcasts, 'send'>;
  callControl: Pick<CallControl, 'getCallID'>;
  /** Shows a screen of the widgets app over the page. */
  rcDialog: { show(route: string, options: { title: string; fullscreen: boolean }): Promise<unknown> };
}

export interface FeatureRecord {
  id: string;
  name: string | null;
  i18n: string | null;
  description: string | null;
  icon: string | null;
  params: Record<string, unknown> | null;
  isEnabled: boolean | null;
  isAccessable(): boolean;
  /** Its fields without the id, which is its key in the lists. */
  toJSON(): object;
}

export type Feature = FeatureDefinition & FeatureRecord;

/** Everything that decides about access, as it is at this moment. */
export interface AccessContext {
  isLoggedIn: boolean;
  /** Also while the server hasn't said yet whether the last sign-in here still holds. */
  hasToken: boolean;
  role: string | undefined;
  hasAdminPrivileges: boolean;
  /** The page that shows, also while a move to another one is judged. */
  page: string | undefined;
  platform: Platform;
  callRole: string | undefined;
}

/** A leading "!" turns a key around. */
const platformTests: Record<string, (platform: Platform) => boolean> = {
  IOS: ({ iOS }) => iOS,
  ANDROID: ({ androidApp }) => androidApp,
  ELECTRON: ({ desktopApp }) => desktopApp,
  HMT1: ({ hmt1 }) => hmt1,
  VUZIX: ({ vuzix }) => vuzix,
  WEB: ({ iOS, androidApp, desktopApp, vuzix }) => !iOS && !androidApp && !desktopApp && !vuzix,
  MOBILEBROWSER: ({ iOS, safari, chromeMobile }) => (iOS && safari) || chromeMobile,
};

type Rule = (feature: FeatureDefinition, context: AccessContext) => boolean;

const hasValidRights: Rule = ({ hasToBeAuthenticated: rule }, { isLoggedIn, hasToken }) => {
  if (rule === true || rule === '!true') return isLoggedIn;
  return rule === '!false' ? !isLoggedIn && !hasToken : rule === false;
};

const hasValidRole: Rule = ({ hasToBeRole }, person) => admitsRole(hasToBeRole, person);

const isInValidState: Rule = ({ hasToBeInState }, { page }) => admits(hasToBeInState, isNamed(page));

const isNotInForbiddenState: Rule = ({ mustNotBeInState }, { page }) =>
  !mustNotBeInState?.length || !admits(mustNotBeInState, isNamed(page));

const isValidPlatform: Rule = ({ hasToBePlatform }, { platform }) =>
  admits(hasToBePlatform, (key) => {
    const test = platformTests[key.replace('!', '').toUpperCase()];
    return test !== undefined && test(platform) !== key.startsWith('!');
  });

const hasValidCallRole: Rule = ({ hasToBeCallRole }, { callRole }) =>
  admits(hasToBeCallRole, isNamed(callRole));

const rules = [
  hasValidRights,
  hasValidRole,
  isInValidState,
  isNotInForbiddenState,
  isValidPlatform,
  hasValidCallRole,
];

/** May this client use the feature now, on this page? */
export function isAccessable(feature: FeatureDefinition, context: AccessContext): boolean {
  return rules.every((rule) => rule(feature, context));
}

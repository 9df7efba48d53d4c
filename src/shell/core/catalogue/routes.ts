import type { ComponentType } from 'react';

import type { Auth } from '../auth/auth.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Platform } from '../platform.ts';
import type { RoutePattern, Transition } from '../router/router.ts';

interface Visitor {
  auth: Pick<Auth, 'isAdmin' | 'hasAdminPrivileges'>;
  callControl: Pick<CallControl, 'getCallID'>;
  platform: Pick<Platform, 'isPhoneApp' | 'vuzix'>;
}

type Answer = true | false | Transition;

/** A page of the shell. Its name is the id of its feature, whose rules say who may open it. */
export interface Route extends RoutePattern {
  /** Loaded when the page first opens. */
  page(): Promise<{ default: ComponentType }>;
  /** All its texts are in the first table, so it doesn't wait for the later ones. */
  hasFirstTexts?: true;
  /** Stands alone, without the shell's frame around it. */
  isFrameless?: true;
  /** It answers the phone's own Back button itself. */
  ownsBack?: true;
  enter?(visitor: Visitor): Answer;
}

export const goTo = (name: string): Transition => ({ name, params: {} });

/** Administrators have a page of their own and see none inside the frame. */
export function mayEnter(route: Route | undefined, visitor: Visitor): Answer {
  if (!route?.isFrameless && visitor.auth.isAdmin()) return goTo('ADMIN');
  return route?.enter?.(visitor) ?? true;
}

import type { ScreenChange } from '../../../protocol/bridge.ts';
import { fillPath, matchPath, withoutSentenceEnd } from '../../../shared/patterns/pathPattern.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { follow, isAtWork, isSamePlace, type StepKind, type Steps } from './steps.ts';

export type RouteParams = Record<string, unknown>;

export interface Transition {
  name: string;
  params: RouteParams;
}

/** Decides before a page opens: true opens it, false keeps the present one, and a transition leads elsewhere. */
export type Guard = (to: Transition) => true | false | Transition | Promise<true | false | Transition>;

export interface MoveOptions {
  /** Back won't lead to the page that shows now. */
  replace?: boolean;
  /**
   * Marks a call's page: the router remembers the embedded screen on which the person works, and `resumes` opens it
   * again.
   */
  interrupts?: boolean;
  resumes?: boolean;
}

/** The page that shows, by state name; the plugins bring the routes. */
export interface Router {
  current: Readable<Transition | null>;
  /** Resolves true when the page opened, false when it was refused or replaced by a later move. */
  go(name: string, params?: RouteParams, options?: MoveOptions): Promise<boolean>;
  /** Resolves when no move is under way. */
  settled(): Promise<void>;
  has(name: string): boolean;
  href(name: string, params?: RouteParams): string;
  before(guard: Guard, options?: { signal?: AbortSignal }): void;
  after(listener: (opened: Transition) => void): () => void;
  /** The screens inside the page, which an embedded app shows. Each has an entry of its own in the history. */
  screens: {
    /** The screen to open with the page, unless it is the app's first one. */
    current(): string | undefined;
    /** Whether the app shows a screen that was opened from its first one. */
    isInner(): boolean;
    /** Takes over that the app has opened another screen by itself. */
    changed(change: ScreenChange): void;
    /** Opens the screen from which the present one was opened. Returns false when there is none. */
    back(): boolean;
    /** Hears where Back and Forward lead the app; undefined is its first screen. */
    onMove(lead: (screen: string | undefined) => void): () => void;
  };
  /** Makes a reload open the page that was shown before a dead end. */
  uncover(): void;
  /** Opens what the page address names. Called once, when the services stand. */
  start(): void;
}

export interface RoutePattern {
  name: string;
  /** The path, as `matchPath` reads it. */
  path: string;
  /** Parameters that stand behind the "?" of the address. */
  query?: string[];
  /** Parameters that travel with the move only, with the values they have otherwise, as after a reload. */
  hidden?: RouteParams;
  /** Tells why the client cannot go on. Back doesn't leave it; a reload does, for the cause may be gone. */
  isDeadEnd?: true;
}

export interface AddressBar {
  /** Empty when the address names no page. */
  read(): string;
  write(url: string, how: 'push' | 'replace'): void;
  /** The screens that led to the one inside the page. */
  steps(): Steps;
  step(steps: Steps, kind: StepKind): void;
  /** Sees to it that the next Back stays in the client, so that it can be held. */
  catchBack(): void;
  /**
   * Hears of the browser's own moves: back, forward, an edited fragment. One that is held is taken back; one that
   * changes nothing goes a step further.
   */
  onMove(holds: (isBack: boolean) => boolean, follow: () => Promise<'unchanged' | void>): void;
}

interface Needs<Route extends RoutePattern> {
  routes: readonly Route[];
  address: AddressBar;
  /** The state for an address that names none, or whose page is refused at the start. */
  fallback: Transition;
  /** Makes the page ready to show before the old one leaves. */
  load?: (route: Route) => Promise<unknown>;
  onFailure?: (error: unknown, to: Transition) => void;
  /** The start page opens in place of an address that names none. */
  onUnknown?: () => void;
  /** Whether the shown page stays when the browser's own buttons would leave it. */
  holds?: () => boolean;
}

const MOST_REDIRECTS = 10;

export function createRouter<Route extends RoutePattern>(needs: Needs<Route>): Router {
  const { routes, address, fallback, load, onFailure, onUnknown, holds } = needs;
  const current = state<Transition | null>(null);
  const guards = new Set<Guard>();
  const listeners = new Set<(opened: Transition) => void>();
  const leaders = new Set<(screen: string | undefined) => void>();
  let latest = 0;
  let ending: Promise<unknown> = Promise.resolve();
  let steps = address.steps();
  let interrupted: { page: Transition; steps: Steps } | undefined;
  let covered: { url: string; steps: Steps } | undefined;

  const find = (name: string) => routes.find((route) => route.name === name);
  const isDeadEnd = (page: Transition | null) => page !== null && find(page.name)?.isDeadEnd === true;
  const urlOf = ({ name, params }: Transition) => {
    const route = find(name);
    return route ? formatUrl(route, params) : '/';
  };

  const complete = (to: Transition): Transition | null => {
    const route = find(to.name);
    return route ? { name: route.name, params: { ...route.hidden, ...to.params } } : null;
  };

  /** Asks all guards; the answer is where the move ends, or null when it is refused or a later move began. */
  async function judge(wanted: Transition, isOvertaken: () => boolean): Promise<Transition | null> {
    let to = complete(wanted);
    for (let redirects = 0; to && redirects < MOST_REDIRECTS; redirects++) {
      let elsewhere: Transition | null = null;
      for (const guard of guards) {
        const answer = await guard(to);
        if (isOvertaken() || answer === false) return null;
        if (answer !== true) {
          elsewhere = answer;
          break;
        }
      }
      if (!elsewhere) return to;
      to = complete(elsewhere);
    }
    return null;
  }

  function open(wanted: Transition, how: 'push' | 'replace', inner?: Steps) {
    const move = moveTo(wanted, how, inner);
    ending = move;
    return move;
  }

  async function moveTo(
    wanted: Transition,
    how: 'push' | 'replace',
    inner?: Steps,
  ): Promise<'opened' | 'refused' | 'overtaken'> {
    const move = ++latest;
    const isOvertaken = () => move !== latest;
    try {
      const to = await judge(wanted, isOvertaken);
      if (isOvertaken()) return 'overtaken';
      const route = to && find(to.name);
      if (!route) return 'refused';
      await load?.(route);
      if (isOvertaken()) return 'overtaken';
      const url = urlOf(to);
      if (route.isDeadEnd && !isDeadEnd(current.get())) covered = { url: address.read(), steps };
      if (url !== address.read()) address.write(url, how);
      if (inner) address.step(inner, 'again');
      steps = address.steps();
      if (isSame(to, current.get())) return 'opened';
      current.set(to);
      for (const tell of [...listeners]) if (listeners.has(tell)) tell(to);
      return 'opened';
    } catch (error) {
      if (isOvertaken()) return 'overtaken';
      onFailure?.(error, wanted);
      return 'refused';
    }
  }

  async function followAddress() {
    const former = current.get();
    const formerSteps = steps;
    const url = address.read();
    // The desktop program opens the page as a file, in whatever folder it lies.
    const known = /^([^?]*\/index\.html|$)/.test(url) ? fallback : parseUrl(routes, url);
    const named = known ?? fallback;
    // A dead end opens only when its cause is there, and not through Back or an old address.
    const isStale = isDeadEnd(named) && named.name !== former?.name;
    if (!known) onUnknown?.();
    const outcome = await open(isStale ? fallback : named, 'replace');
    if (outcome === 'overtaken') return;
    const shown = current.get();
    // The move was refused. At the start no page shows yet, so the start page opens.
    if (!shown) return void (await open(fallback, 'replace'));
    if (outcome === 'refused') {
      address.write(urlOf(shown), 'replace');
      address.step(formerSteps, 'again');
    }
    if (!former || urlOf(former) !== urlOf(shown)) return;
    steps = address.steps();
    if (isSamePlace(formerSteps, steps)) return 'unchanged';
    lead();
  }

  function lead() {
    for (const show of [...leaders]) show(steps.at(-1));
  }

  function changeScreen(change: ScreenChange) {
    const next = follow(steps, change);
    steps = next.steps;
    address.step(steps, next.kind);
  }

  return {
    current,
    async go(name, params = {}, { replace, interrupts, resumes } = {}) {
      const page = current.get();
      const left = resumes ? interrupted : undefined;
      if (interrupts && page?.name !== name)
        interrupted = page && isAtWork(steps) ? { page, steps } : undefined;
      const how = replace || left || !page ? 'replace' : 'push';
      const isOpen = (await open({ name, params }, how)) === 'opened';
      const isHere = isOpen && page !== null && current.get() === page;
      // The person has chosen the page that shows, in the menu or by its link: it opens as it does at first.
      if (isHere && !replace && !interrupts && !resumes) {
        if (steps.length > 1) changeScreen({ from: steps.at(-1)!, to: steps[0]! });
        lead();
      }
      if (!isOpen || !left) return isOpen;
      // The former page opens only now, because most pages can't be opened from the page of a call.
      interrupted = undefined;
      await open(left.page, 'replace', left.steps);
      return true;
    },
    async settled() {
      for (let seen; seen !== ending;) {
        seen = ending;
        await seen;
      }
    },
    has: (name) => find(name) !== undefined,
    href: (name, params = {}) => urlOf({ name, params }),
    before(guard, { signal } = {}) {
      guards.add(guard);
      signal?.addEventListener('abort', () => guards.delete(guard));
    },
    after(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    screens: {
      current: () => steps.at(-1),
      isInner: () => steps.length > 1,
      changed: changeScreen,
      back() {
        const [to, from] = steps.slice(-2);
        if (!to || !from) return false;
        changeScreen({ from, to });
        lead();
        return true;
      },
      onMove(show) {
        leaders.add(show);
        return () => {
          leaders.delete(show);
        };
      },
    },
    uncover() {
      if (!covered) return;
      address.write(covered.url, 'replace');
      address.step(covered.steps, 'again');
    },
    start() {
      address.onMove((isBack) => holds?.() || (isBack && isDeadEnd(current.get())), followAddress);
      void followAddress();
    },
  };
}

function isSame(one: Transition, other: Transition | null): boolean {
  const names = Object.keys(one.params);
  return (
    one.name === other?.name &&
    names.length === Object.keys(other.params).length &&
    names.every((name) => Object.is(one.params[name], other.params[name]))
  );
}

export function formatUrl({ path, query = [] }: RoutePattern, params: RouteParams): string {
  const search = new URLSearchParams();
  for (const name of query) if (params[name]) search.set(name, String(params[name]));
  // Where the address is read as a link, a "+" would not mean a blank.
  return fillPath(path, params) + (search.size ? `?${search}`.replaceAll('+', '%20') : '');
}

export function parseUrl(routes: readonly RoutePattern[], url: string): Transition | null {
  const [, path = '', search] = /^([^?]*)\??(.*)$/.exec(url) ?? [];
  const given = new URLSearchParams(search);
  for (const { name, path: pattern, query = [] } of routes) {
    const params: RouteParams | null = matchPath(pattern, withoutSentenceEnd(path));
    if (!params) continue;
    for (const field of query) if (given.has(field)) params[field] = given.get(field);
    return { name, params };
  }
  return null;
}

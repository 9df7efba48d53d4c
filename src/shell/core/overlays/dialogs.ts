import { createContext, createElement, type ComponentType, type ReactElement } from 'react';

import { state, type Readable, type State } from '../../../shared/state.ts';
import { isCallSmall } from '../isSmallScreen.ts';
import { fateOf, sightOf, type Asking, type Coming, type Kind, type Layout, type Place } from './sight.ts';

export interface DialogOptions {
  fullscreen?: boolean;
  escapeToClose?: boolean;
  clickOutsideToClose?: boolean;
  /** May stand above another open dialog. */
  multiple?: boolean;
  /** Draws nothing of MUI, and opens without waiting for it. */
  plain?: boolean;
  /** The dialog is about this device, so it stays open when the person is signed out. */
  outlastsSignOut?: boolean;
  /** "own" unless it says otherwise. */
  kind?: Kind;
  /** Closes the dialog when it aborts. */
  signal?: AbortSignal;
}

/** Every dialog component gets its values and two ways to end. */
export interface DialogProps<Locals = object, Result = void> {
  locals: Locals;
  close(result: Result | PromiseLike<Result>): void;
  cancel(reason?: unknown): void;
}

export interface Dialogs {
  /** The topmost stands last. */
  open: Readable<readonly OpenDialog[]>;
  /** Dialogs in which somebody has begun something, and which others have replaced. Each comes back as it was left. */
  waiting: Readable<readonly WaitingDialog[]>;
  /** The question of the conference screen below the dialogs, if it asks one. */
  asking: State<Asking | undefined>;
  /** Resolves with the result; rejects with the reason when dismissed. */
  show<Locals, Result>(
    dialog: ComponentType<DialogProps<Locals, Result>>,
    locals: NoInfer<Locals>,
    options?: DialogOptions,
  ): Promise<Result>;
  isOpen(): boolean;
  /** Asked by whoever must know what the person sees now. */
  sight(): ReturnType<typeof sightOf<OpenDialog>>;
  isInFront(id: number): boolean;
  /** A tool tells how it shares the screen with the conference; nothing when it can't. */
  wish(id: number, wish: Layout | undefined): void;
  /** Notes whether something would be lost with the dialog. */
  setBegun(id: number, isBegun: boolean): void;
  hasBegun(id: number): boolean;
  /** Whether a form holds something that would be lost with the page. */
  isWriting(): boolean;
  /** During a call, only dialogs that were set aside in it come back. */
  setInCall(isInCall: boolean): void;
  /** Dismisses every open dialog that needs no answer. Those with something begun wait. */
  cancelAll(): void;
  /** The same for a page or panel that opens. A call's tools stay, since the other members see them, too. */
  makeWay(): void;
  /** Opens what waits, unless something lies above the page or a call goes on. */
  bringBack(): void;
  /** Closes all dialogs that may show something of the person who has signed out. */
  cancelPersonal(): void;
}

/** The reason of a dialog that the person dismissed with the phone's own button. */
export const BACK_BUTTON = 'backButton';

export interface OpenDialog {
  id: number;
  content: ReactElement;
  options: DialogOptions;
  wish?: Layout;
  cancel(reason?: unknown): void;
}

/** The dialog in which a part stands, and its place. */
export const InDialog = createContext<Pick<OpenDialog, 'id' | 'wish'> & { place?: Place }>({ id: 0 });

interface WaitingDialog extends OpenDialog {
  /** It was set aside during the call. */
  isOfCall: boolean;
}

export function createDialogs(platform: Parameters<typeof isCallSmall>[0]): Dialogs {
  const open = state<readonly OpenDialog[]>([]);
  const waiting = state<readonly WaitingDialog[]>([]);
  const asking = state<Asking | undefined>(undefined);
  const begun = new Set<number>();
  let isInCall = false;
  let latest = 0;

  const without = <Dialog extends OpenDialog>(dialogs: readonly Dialog[], id: number) =>
    dialogs.filter((dialog) => dialog.id !== id);

  /** Waits for a moment, because code that closes one dialog may open the next at once. */
  const bringBack = () =>
    setTimeout(() => {
      const next = waiting.get().findLast(({ isOfCall }) => !isInCall || isOfCall);
      if (!next || open.get().length > 0) return;
      waiting.set(without(waiting.get(), next.id));
      open.set([next]);
    });

  const sight = () => sightOf({ open: open.get(), asking: asking.get(), isSmall: isCallSmall(platform) });

  const makeWayFor = (coming: Coming) => {
    for (const dialog of open.get()) {
      const fate = fateOf(dialog.options.kind ?? 'own', begun.has(dialog.id), coming);
      if (fate === 'closes') dialog.cancel();
      if (fate !== 'goes aside') continue;
      waiting.set([...waiting.get(), { ...dialog, isOfCall: isInCall }]);
      open.set(without(open.get(), dialog.id));
    }
  };

  return {
    open,
    waiting,
    asking,
    show(component, locals, options = {}) {
      if (!options.multiple) makeWayFor('dialog');
      return new Promise((resolve, reject) => {
        const id = ++latest;
        const remove = () => {
          open.set(without(open.get(), id));
          waiting.set(without(waiting.get(), id));
          if (waiting.get().length) bringBack();
        };
        const cancel = (reason?: unknown) => {
          remove();
          reject(reason);
        };
        const content = createElement(component, {
          locals,
          cancel,
          close(result) {
            remove();
            resolve(result);
          },
        });
        if (options.signal?.aborted) return reject(options.signal.reason);
        options.signal?.addEventListener('abort', () => cancel(options.signal?.reason));
        open.set([...open.get(), { id, content, options, cancel }]);
      });
    },
    isOpen: () => open.get().length > 0,
    sight,
    isInFront: (id) => sight().front?.id === id,
    wish(id, wish) {
      if (open.get().some((dialog) => dialog.id === id && dialog.wish !== wish))
        open.set(open.get().map((dialog) => (dialog.id === id ? { ...dialog, wish } : dialog)));
    },
    setBegun: (id, isBegun) => void (isBegun ? begun.add(id) : begun.delete(id)),
    hasBegun: (id) => begun.has(id),
    isWriting: () => [...open.get(), ...waiting.get()].some(({ id }) => begun.has(id)),
    setInCall(isNow) {
      isInCall = isNow;
      if (waiting.get().length) bringBack();
    },
    cancelAll: () => makeWayFor('page'),
    makeWay: () => makeWayFor(isInCall ? 'panelOfCall' : 'page'),
    bringBack,
    cancelPersonal() {
      for (const { options, cancel } of [...waiting.get(), ...open.get()])
        if (!options.outlastsSignOut) cancel();
    },
  };
}

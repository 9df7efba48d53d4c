import { createElement, type ComponentType, type ReactElement } from 'react';

import { state, type Readable, type State } from '../../../shared/state.ts';
import { isUnfinished } from '../../../ui/dialogs/leaveDialog.ts';
import { layoutOf, type Asking, type Layout } from './layout.ts';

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
  /** The dialog must be answered: neither another dialog nor a call closes it. */
  outlastsOthers?: boolean;
  /**
   * The dialog holds work that is no form, such as a drawing. Others open above it, and `cancelAll` only sets it aside.
   */
  keepsWork?: boolean;
  /** Any member of a call may open it for all of them. */
  isShared?: boolean;
  /** Somebody is writing in a dialog that it would replace. It waits above that one, and replaces only shared ones. */
  waits?: boolean;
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
  /** Notes that something was written or chosen in the dialog's form. */
  markBegun(id: number, form: Element): void;
  hasBegun(id: number): boolean;
  /** Whether a form holds something that would be lost with the page. */
  isWriting(): boolean;
  /** During a call, only dialogs that were set aside in it come back. */
  setInCall(isInCall: boolean): void;
  /** Dismisses every open dialog that doesn't outlast others. Those with something begun wait. */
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
  cancel(reason?: unknown): void;
}

interface WaitingDialog extends OpenDialog {
  /** It was set aside during the call. */
  isOfCall: boolean;
}

/** Whether the dialog opened above one that must be answered first. */
export const mustWait = ({ id, options }: OpenDialog, all: readonly OpenDialog[]): boolean =>
  !options.multiple && all.some((other) => other.id < id && other.options.outlastsOthers);

/** How much of the screen the dialog leaves to the conference, unless the person has chosen it. */
export const usualLayout = (
  dialog: OpenDialog,
  all: readonly OpenDialog[],
  situation: { isSmall: boolean; asking?: Asking },
): Layout => layoutOf({ ...dialog.options, ...situation, mustWait: mustWait(dialog, all) });

export function createDialogs(): Dialogs {
  const open = state<readonly OpenDialog[]>([]);
  const waiting = state<readonly WaitingDialog[]>([]);
  const begun = new Map<number, Element>();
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

  const hasBegun = (id: number) => {
    const form = begun.get(id);
    return form !== undefined && isUnfinished(form);
  };

  const clear = (stays: (options: DialogOptions) => boolean | undefined) => {
    for (const dialog of open.get()) {
      if (stays(dialog.options)) continue;
      if (!dialog.options.keepsWork && !hasBegun(dialog.id)) {
        dialog.cancel();
        continue;
      }
      waiting.set([...waiting.get(), { ...dialog, isOfCall: isInCall }]);
      open.set(without(open.get(), dialog.id));
    }
  };

  return {
    open,
    waiting,
    asking: state<Asking | undefined>(undefined),
    show(component, locals, options = {}) {
      const stays = ({ isShared, keepsWork, outlastsOthers }: DialogOptions) =>
        keepsWork || outlastsOthers || (options.waits && !isShared);
      if (!options.multiple) clear(stays);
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
    markBegun: (id, form) => void begun.set(id, form),
    hasBegun,
    isWriting: () => [...open.get(), ...waiting.get()].some(({ id }) => hasBegun(id)),
    setInCall(isNow) {
      isInCall = isNow;
      if (waiting.get().length) bringBack();
    },
    cancelAll: () => clear(({ outlastsOthers }) => outlastsOthers),
    makeWay: () =>
      clear(
        ({ outlastsOthers, isShared, keepsWork }) => outlastsOthers || (isInCall && (isShared || keepsWork)),
      ),
    bringBack,
    cancelPersonal() {
      for (const { options, cancel } of [...waiting.get(), ...open.get()])
        if (!options.outlastsSignOut) cancel();
    },
  };
}

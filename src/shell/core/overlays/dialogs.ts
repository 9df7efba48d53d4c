import type { ComponentType } from 'react';

import { state, type Readable } from '../../../shared/state.ts';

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
  /** The topmost stands last. */
  open: Readable<readonly OpenDialog[]>;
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

export interface OpenDialog extends DialogProps {
  id: number;
  component: ComponentType<DialogProps>;
  options: DialogOptions;
}

export function createDialogs(): Dialogs {
  const open = state<readonly OpenDialog[]>([]);
  let latest = 0;

  const cancelAll = () => {
    for (const dialog of open.get()) dialog.cancel();
  };

  return {
    open,
    show<Result>(
      component: ComponentType<DialogProps<Result>>,
      locals: Record<string, unknown> = {},
      options: DialogOptions = {},
    ) {
      if (!options.multiple) cancelAll();
      return new Promise<Result>((resolve, reject) => {
        const id = ++latest;
        const remove = () => open.set(open.get().filter((dialog) => dialog.id !== id));
        const dialog: OpenDialog = {
          id,
          component: component as ComponentType<DialogProps>,
          locals,
          options,
          close(result) {
            remove();
            resolve(result as Result);
          },
          cancel(reason) {
            remove();
            reject(reason);
          },
        };
        open.set([...open.get(), dialog]);
      });
    },
    isOpen: () => open.get().length > 0,
    cancelAll,
  };
}

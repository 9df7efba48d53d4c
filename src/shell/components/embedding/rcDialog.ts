import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { DialogOptions, Dialogs } from '../../core/overlays/dialogs.ts';

const Content = lazyPart(() => import('./RcDialog.tsx'));

export interface RcDialog {
  /** Shows the widgets app at a route in a dialog over the page; `title` is a text key. */
  show(
    route?: string,
    options?: { title?: string } & Pick<
      DialogOptions,
      'clickOutsideToClose' | 'escapeToClose' | 'fullscreen'
    >,
  ): Promise<void>;
}

export function createRcDialog({ dialogs }: { dialogs: Pick<Dialogs, 'show'> }): RcDialog {
  return {
    show: (route = '/', options = {}) => {
      const { title = '', clickOutsideToClose = false, escapeToClose = false, fullscreen = false } = options;
      // Whatever the members of a call share stays open below it.
      const window = { clickOutsideToClose, escapeToClose, fullscreen, multiple: true };
      return dialogs.show(Content, { route, title }, window);
    },
  };
}

import type { Logger, Toast, ToastRequest } from '../shell.ts';
import { createPassing, type Passing, type Shown } from './passing.ts';

export type ShownToast = Shown<ToastRequest>;

/** The toast service as its own component sees it. */
export type ToastModel = Toast & Pick<Passing<ToastRequest>, 'current' | 'fadeOut'>;

export function createToast({ logger }: { logger: Pick<Logger, 'error'> }): ToastModel {
  const place = createPassing<ToastRequest>();
  return {
    ...place,
    show(request) {
      if (request.text) return place.show(request);
      logger.error(new Date(), 'Toast: No Text Provided.');
      return () => {};
    },
  };
}

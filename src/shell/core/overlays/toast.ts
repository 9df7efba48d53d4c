import { readingTime } from '../../../shared/readingTime.ts';
import type { Logger } from '../reports/logger.ts';
import type { TextOrKey, Texts } from '../texts/texts.ts';
import { createPassing, type Passing, type Shown } from './passing.ts';

export interface NoticePosition {
  vertical: 'top' | 'bottom';
  horizontal: 'left' | 'center' | 'right';
}

export interface ToastRequest {
  /** A text key, or a text that stands as it is. */
  text: string;
  /** An icon of the icon set ("social:person") or the address of a picture. */
  icon?: string;
  type?: 'info' | 'warn' | 'error' | 'success';
  position?: NoticePosition;
  /** Selector of the element that a toast at the bottom stands above. */
  anchor?: string;
  /** How long it stays, in ms (as long as it takes to read unless told); 0 until it is hidden. */
  delay?: number;
}

/** One short message at a time. */
export interface Toast extends Pick<
  Passing<ToastRequest>,
  'clear' | 'current' | 'fadeOut' | 'getTransitionTime' | 'remove'
> {
  /** Returns the way to hide this message, which leaves a later one alone. */
  show<Text extends string>(request: ToastRequest & { text: TextOrKey<Text> }): () => void;
  hide(): void;
}

export type ShownToast = Shown<ToastRequest>;

export function createToast({
  logger,
  texts,
}: {
  logger: Pick<Logger, 'dev' | 'error'>;
  texts: Pick<Texts, 't'>;
}): Toast {
  const place = createPassing<ToastRequest>();
  return {
    ...place,
    show(request) {
      if (request.delay === 0) {
        logger.dev('Toast-Service: Toast will not be removed automatically. Call hide/remove manually.');
      }
      const text: string = request.text;
      if (text) return place.show({ ...request, delay: request.delay ?? readingTime(texts.t(text)) });
      logger.error(new Date(), 'Toast: No Text Provided.');
      return () => {};
    },
  };
}

import { lazyPart } from '../../../../ui/lazyPart.tsx';

/** A question of the call; its window loads when the first is asked. */
export const Ask = lazyPart(() => import('./ConfirmInCall.tsx'));

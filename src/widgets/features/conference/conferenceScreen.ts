import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

/** Whoever leads into a conference may `preload` it. */
export const conferenceScreen = lazyScreen(() => import('./Conference.tsx'));

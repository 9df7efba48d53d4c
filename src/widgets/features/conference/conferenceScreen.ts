import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

/** Screens that lead into a conference may `preload` it. */
export const conferenceScreen = lazyScreen(() => import('./Conference.tsx'));

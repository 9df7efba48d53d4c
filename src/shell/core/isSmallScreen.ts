import type { Platform } from './platform.ts';

/** Phones and small tablets, where dialogs fill the screen. */
export const isSmallScreen = (): boolean => innerWidth < 960;

/** Half of it holds neither a dialog nor the conference. */
export const isCallSmall = (
  { android, iOS, vuzix }: Pick<Platform, 'android' | 'iOS' | 'vuzix'>,
  width = innerWidth,
): boolean => android || iOS || vuzix || width < 600;

/** Large tablets too: lists to choose from, and whatever rings, fill those as well. */
export const isTabletScreen = (): boolean => innerWidth < 1280;

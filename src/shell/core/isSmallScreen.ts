import type { Platform } from './platform.ts';

/** Phones and small tablets, where dialogs fill the screen. */
export const isSmallScreen = (): boolean => innerWidth < 960;

/** Whether the screen is too small for a dialog beside the conference. */
export const isCallSmall = ({ android, iOS, vuzix }: Pick<Platform, 'android' | 'iOS' | 'vuzix'>): boolean =>
  android || iOS || vuzix || innerWidth < 600;

/** Large tablets too: lists to choose from, and whatever rings, fill those as well. */
export const isTabletScreen = (): boolean => innerWidth < 1280;

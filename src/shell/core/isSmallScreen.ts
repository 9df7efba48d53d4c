/** Phones and small tablets, where dialogs fill the screen. */
export const isSmallScreen = (): boolean => innerWidth < 960;

/** Large tablets too: lists to choose from, and whatever rings, fill those as well. */
export const isTabletScreen = (): boolean => innerWidth < 1280;

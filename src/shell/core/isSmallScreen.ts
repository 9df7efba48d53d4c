/** Phones and small tablets, where dialogs fill the screen. */
export const isSmallScreen = (): boolean => innerWidth < 960;

/** What in a text has a colour or a ground of its own: its author saw it on white. */
export const OWN_COLOURS = ":is([style*='color' i], [style*='background' i], [color], [bgcolor], [text])";

/** Fits in a whole page whose text is to stay on white. */
export const ON_WHITE = `body :is(style, ${OWN_COLOURS}), body${OWN_COLOURS}`;

/** What in a text has a colour or a ground of its own: its author saw it on white. */
export const OWN_COLOURS = ":is([style*='color' i], [style*='background' i], [color], [bgcolor], [text])";

/** Matches something in each page whose text has to stay on white. */
export const ON_WHITE = `body :is(style, ${OWN_COLOURS}), body${OWN_COLOURS}`;

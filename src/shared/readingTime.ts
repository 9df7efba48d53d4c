const SHORTEST = 3000;
const A_LETTER = 60;

/** How long a notice that goes by itself stays, in ms. */
export const readingTime = ({ length }: string): number => Math.max(SHORTEST, length * A_LETTER);

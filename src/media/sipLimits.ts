/** In ms. A browser looks for a TURN server that is down for 40 seconds, or without end. */
export const LONGEST_SEARCH = 10_000;
/** In seconds. FreeSWITCH refuses the library's own 90. */
export const SESSION_EXPIRES = 1800;

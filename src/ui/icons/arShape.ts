/** The letters AR in a rounded frame. */
export const arShape =
  'M4 1h16a3 3 0 0 1 3 3v12a3 3 0 0 1-3 3H4a3 3 0 0 1-3-3V4a3 3 0 0 1 3-3zm0 2a1 1 0 0 0-1 1v12a1 1 0 0 0 1 1h16a1 1 0 0 0 1-1V4a1 1 0 0 0-1-1zM5 14.5 7.6 5.5h2.2l2.6 9h-2l-.5-2H7.5l-.5 2zm3-3.8h1.5L8.7 7.7zM13.5 14.5v-9h3a2.7 2.7 0 0 1 1.1 5.2l1.6 3.8h-2.1l-1.4-3.5h-.3v3.5zm1.9-5.3h1a.95.95 0 0 0 0-1.9h-1z';

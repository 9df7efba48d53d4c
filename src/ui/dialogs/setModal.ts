import { createContext } from 'react';

/** With this function the content of a window says whether the page beside it stays in use. */
export const SetModal = createContext<(isModal: boolean) => void>(() => {});

import { createContext } from 'react';

/** By this the content of a window says that the page beside it stays in use. */
export const SetModal = createContext<(isModal: boolean) => void>(() => {});

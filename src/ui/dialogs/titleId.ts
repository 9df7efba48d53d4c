import { createContext } from 'react';

/** A window is named after its title: it hands down the id by which it finds it. */
export const TitleId = createContext<string | undefined>(undefined);

/** The id of the text that describes the window with this title. */
export const textId = (titleId = '') => `${titleId}-text`;

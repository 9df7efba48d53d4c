import { createContext, type ReactNode } from 'react';

/** What stays in reach while a dialog fills the screen: in a call, microphone and hanging up. */
export const BesideFullScreen = createContext<ReactNode>(null);

import { createContext, type ReactNode } from 'react';

/** What stays in reach below whatever covers the page: in a call, microphone and hanging up. */
export const LastLine = createContext<ReactNode>(null);

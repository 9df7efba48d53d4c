import { createContext, useContext } from 'react';

import type { Bookmarks } from '../protocol/bridge.ts';
import type { FileConfig } from '../protocol/files.ts';
import type { Line } from '../shared/line.ts';
import { saveByLink } from '../shared/links/saveByLink.ts';
import { state } from '../shared/state.ts';

/** Each app declares its table of texts here, under its own name. */
export interface AppTexts {}

/** The texts that controls may name: those that every app's table has. */
export type KitTextKey = keyof AppTexts[keyof AppTexts];

/** What can follow `Start` in a text's key, for code that puts keys together. */
export type KeyEnd<Start extends string, Key = KitTextKey> = Key extends `${Start}${infer End}` ? End : never;

/** What the controls ask of the app that draws with them. Each app provides it once, at its root. */
export interface Kit {
  /** Places in a text are written out: `{ '{0}': name }`. */
  t(key: KitTextKey, places?: Record<string, unknown>): string;
  language: string;
  /** How date fields write a day, such as "DD.MM.YYYY"; without it, as the language does. */
  dayFormat?: string;
  /** A day in words: "5 April 2024". */
  dateToString(date: Date): string;
  /** A phone, a tablet or glasses: dialogs fill the screen. */
  isMobile: boolean;
  /** Glasses without a pointer: two keys walk through the controls. */
  isVuzix: boolean;
  /** Glasses that are told what to press: labels stay visible, and controls take the focus as they appear. */
  isHmt1: boolean;
  /** No phone, no glasses, no host around the page: its keys are free for shortcuts. */
  isDesktopBrowser: boolean;
  /** Its pages can't print. */
  isPhoneApp: boolean;
  /** The server's address, without a slash at its end. */
  server: string;
  getToken(): string | null;
  /** Null until the server has told them: nothing can be uploaded yet. */
  uploadRules: FileConfig | null;
  /** A short message that goes by itself, after some seconds unless a `time` in ms is told; at the bottom unless told. */
  notify(
    text: string,
    kind: 'success' | 'error' | 'warning' | 'info' | 'default',
    options?: { edge?: 'top' | 'bottom'; time?: number },
  ): void;
  bookmarks: Bookmarks;
  /** Whether the server can be asked. */
  isLineUp: Line['isUp'];
  /** Opens a web, mail or telephone address outside the app, which stays where it is. */
  openLink(address: string): void;
  /** Puts a file on the device. */
  saveFile(content: Blob, name: string): void;
  /** The controls on screen changed; the glasses' key focus looks again. */
  updateKeyFocus(): void;
}

/** A browser on a desk, without an app around the controls. */
export const plainKit: Kit = {
  t: (key) => key,
  language: 'en',
  dateToString: (date) => date.toLocaleDateString(),
  isMobile: false,
  isVuzix: false,
  isHmt1: false,
  isDesktopBrowser: true,
  isPhoneApp: false,
  server: '',
  getToken: () => null,
  uploadRules: null,
  notify: () => {},
  bookmarks: { find: () => undefined, keep: () => {} },
  isLineUp: state(true),
  openLink: () => {},
  saveFile: saveByLink,
  updateKeyFocus: () => {},
};

export const KitContext = createContext(plainKit);

export function useKit(): Kit {
  return useContext(KitContext);
}

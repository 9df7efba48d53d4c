import type { BrowserContext } from 'playwright-core';

declare global {
  /** What a test reads of a stand-in, or does to it, in the shell's page. Each stand-in adds its own. */
  interface StandIns {
    /** Tells the page what the host would: `pause`, `resume`, `backbutton` … */
    tell(event: string): void;
  }
  /** What `nodeRequire` gives on the desktop host. Each stand-in adds its own. */
  interface DesktopModules {
    electron: Record<string, unknown>;
  }
  interface Window {
    standIns: StandIns;
    desktopModules: DesktopModules;
  }
}

/** Where the phones' plugins go. A stand-in says `declare const window: PhoneWindow`. */
export interface PhoneWindow extends Window {
  cordova: { plugins: Record<string, unknown> } & Record<string, unknown>;
  plugins: Record<string, unknown>;
}

/** Plays one facility of a host, from before the first page on. */
export type StandIn = (context: BrowserContext) => Promise<unknown>;

/** Hosts give their facilities to the shell's page only. `install` travels as text: it sees nothing around it. */
export const inShell =
  (install: () => void): StandIn =>
  (context) =>
    context.addInitScript(`if (window === top) (${String(install)})();`);

export const inEveryFrame =
  (install: () => void): StandIn =>
  (context) =>
    context.addInitScript(install);

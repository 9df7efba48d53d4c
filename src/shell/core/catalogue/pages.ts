import type { ComponentType } from 'react';

import { codeInTime, insistOn } from '../../../shared/loadCode.ts';
import type { Texts } from '../texts/texts.ts';
import type { Route } from './routes.ts';

export interface Pages {
  routeOf(name: string): Route | undefined;
  /**
   * The router loads a page before it opens it, so that the old one stays until the new one can be drawn. Others do
   * for a page that somebody will soon need, perhaps without a connection.
   */
  load(name: string): Promise<void>;
  loaded(name: string): ComponentType | undefined;
}

/** In ms, until the only other try: code that was lost with a line comes over the next. */
const PAUSE = 500;

/** Loads a page's code and, at the same time, the later texts if it needs them. */
export function createPages(routes: readonly Route[], texts: Pick<Texts, 'whole'>): Pages {
  const pages = new Map<string, ComponentType>();
  const routeOf = (name: string) => routes.find((route) => route.name === name);
  return {
    routeOf,
    async load(name) {
      const route = routeOf(name);
      if (!route || pages.has(name)) return;
      const code = [insistOn(route.page, [PAUSE]), route.hasFirstTexts || texts.whole()] as const;
      const [page] = await codeInTime(Promise.all(code));
      pages.set(name, page.default);
    },
    loaded: (name) => pages.get(name),
  };
}

import type { ComponentType } from 'react';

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

export function createPages(routes: readonly Route[]): Pages {
  const pages = new Map<string, ComponentType>();
  const routeOf = (name: string) => routes.find((route) => route.name === name);
  return {
    routeOf,
    async load(name) {
      const route = routeOf(name);
      if (route && !pages.has(name)) pages.set(name, (await route.page()).default);
    },
    loaded: (name) => pages.get(name),
  };
}

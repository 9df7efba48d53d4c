import type { ComponentType } from 'react';

import { routes, type Route } from './routes.ts';

const pages = new Map<string, ComponentType>();

/** The router loads a page before it opens it, so that the old one stays until the new one can be drawn. */
export async function loadPage({ name, page }: Route): Promise<void> {
  if (!pages.has(name)) pages.set(name, (await page()).default);
}

/** For a page that somebody will soon need, perhaps without a connection. */
export async function preloadPage(name: string): Promise<void> {
  const route = routes.find((route) => route.name === name);
  if (route) await loadPage(route);
}

export const loadedPage = (name: string): ComponentType | undefined => pages.get(name);

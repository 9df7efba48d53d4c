import type { StandIn } from './standIn.ts';

/** Where the phone apps keep the pages that they ship: anywhere but on the server. */
export const appAddress = (server: string) => server.replace('127.0.0.1', 'app.localhost');

/**
 * Web standard for pages of another origin: they read only what the server lets them, and their cookies stay with them.
 * So the server knows nobody who asks by address alone.
 */
export const ownPages =
  (server: string): StandIn =>
  async (context) => {
    await context.addInitScript((hostname) => {
      localStorage.setItem('ngStorage-credentials', JSON.stringify({ hostname }));
    }, server);
    await context.route(`${server}/**`, async (route) => {
      const { cookie: _, ...headers } = await route.request().allHeaders();
      const response = await route.fetch({ headers }).catch(() => {});
      const allowed = { ...response?.headers(), 'access-control-allow-origin': '*' };
      // The page may have gone meanwhile.
      await (response ? route.fulfill({ response, headers: allowed }) : route.abort()).catch(() => {});
    });
  };

import type { StandIn } from './standIn.ts';

/** Where the phone apps keep the pages that they ship: anywhere but on the server. */
export const appAddress = (server: string) => server.replace('127.0.0.1', 'app.localhost');

/**
 * Web standard for pages of another origin: they read only what the server lets them, here without their cookies. The
 * app's own are kept for the server, so pictures come with the sign-in.
 */
export const ownPages =
  (server: string): StandIn =>
  async (context) => {
    let token = '';
    await context.addInitScript((hostname) => {
      localStorage.setItem('ngStorage-credentials', JSON.stringify({ hostname }));
    }, server);
    await context.route(`${server}/**`, async (route) => {
      const headers = await route.request().allHeaders();
      if (headers.authorization) token = headers.authorization.replace('Bearer ', '');
      const response = await route
        .fetch({ headers: { ...headers, cookie: `token=${token}` } })
        .catch(() => {});
      const allowed = { ...response?.headers(), 'access-control-allow-origin': '*' };
      // The page may have gone meanwhile.
      await (response ? route.fulfill({ response, headers: allowed }) : route.abort()).catch(() => {});
    });
  };

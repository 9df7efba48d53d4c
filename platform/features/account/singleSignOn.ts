/*
 * Acts as a company's sign-in provider inside the platform. The login routes show a form, the form
 * posts to `/confirm`, and there the password is checked against the accounts marked `federated`.
 * Success sends the browser to the start page with a token; a refusal shows the form again with
 * the reason.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { HTTPException } from 'hono/http-exception';

import type { SsoProvider } from '../../../src/protocol/user.ts';
import type { ApiFamily } from '../../core/api.ts';
import { addressOf, invalidBody } from '../../core/request.ts';
import { createSignInAttempts } from './signInAttempts.ts';

/** One provider to try it with. It knows the accounts that are managed by a directory. */
const PROVIDER: SsoProvider = { name: 'company', type: 'oidc', readableName: 'Company account' };
/**
 * Comes to `/auth/oidc/company`, which the `:type/:name` routes below match; the form's action is
 * built from it.
 */
const PATH = `/auth/${PROVIDER.type}/${PROVIDER.name}`;

/**
 * The `html` template escapes what is put in, which `email` needs: after a refusal it holds what
 * somebody typed.
 */
const signInPage = (email: string, refusal = '') =>
  html`<!doctype html>
    <html lang="en">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>${PROVIDER.readableName}</title>
      <style>
        :root {
          color-scheme: light dark;
          font: 18px/1.5 sans-serif;
        }
        form {
          display: grid;
          gap: 16px;
          max-width: 360px;
          margin: 10vh auto;
          padding: 0 20px;
        }
        input,
        button {
          box-sizing: border-box;
          width: 100%;
          min-height: 48px;
          font: inherit;
        }
      </style>
      <form method="post" action="${PATH}/confirm">
        <h1>${PROVIDER.readableName}</h1>
        <label
          >E-mail <input name="email" type="email" value="${email}" autocomplete="username" required
        /></label>
        <label
          >Password <input name="password" type="password" autocomplete="current-password" autofocus required
        /></label>
        <p role="alert">${refusal}</p>
        <button>Sign in</button>
      </form>
    </html>`;

/**
 * The routes match every type and name, so each handler calls this first to answer for the one
 * provider alone.
 */
function checkProvider(c: Context) {
  const { type, name } = c.req.param();
  if (type !== PROVIDER.type || name !== PROVIDER.name) throw new HTTPException(404, { message: 'NotFound' });
}

export const singleSignOn: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const signInAttempts = platform.service(createSignInAttempts);

  function showSignIn(c: Context) {
    checkProvider(c);
    // The first federated account is filled in, ready to try; if there is none, the field starts
    // empty.
    const [user] = records.users.all().filter(({ federated }) => federated);
    return c.html(signInPage(user?.email ?? ''));
  }

  route('GET /api/sso/active', () => ({ ssos: [PROVIDER], onlySSO: false, cordovaPrompt: true }));
  route('GET /auth/:type/:name/login', showSignIn);
  route('POST /auth/:type/:name/login', showSignIn);

  route('POST /auth/:type/:name/confirm', async (c) => {
    checkProvider(c);
    // A body that can't be parsed becomes undefined and is refused like a form that lacks a field.
    // The type checks also turn down a file sent in place of text.
    const form = await c.req.parseBody().catch(() => undefined);
    if (typeof form?.email !== 'string' || typeof form.password !== 'string') throw invalidBody();
    const address = addressOf(form);
    // Local and inactive accounts are passed over. The attempt then runs without a stored
    // password, so it fails and counts, and the answer is the one for a wrong password.
    const user = records.users
      .where('email', address)
      .find(({ federated, inactiveSince }) => federated && !inactiveSince);
    const { isRight, blockTime } = await signInAttempts.attempt(c, address, form.password, user?.password);
    if (blockTime > 0) return c.html(signInPage(address, 'Too many attempts. Please try again later.'), 403);
    if (!user || !isRight) return c.html(signInPage(address, 'E-mail or password is wrong.'), 403);
    const { type, name } = PROVIDER;
    // The provider is kept with the sign-in, where `checkLogin` reads it as `ssoInfo`.
    const token = signIns.begin(user, c.req.header('User-Agent'), { type, name });
    // With 303 the browser follows by GET and doesn't post the form again.
    return c.redirect(`/?access_token=${token}`, 303);
  });

  // This provider remembers nobody, so there is nothing to end.
  route('GET /auth/:type/:name/logout/idp', (c) => {
    checkProvider(c);
    return c.text('Signed out');
  });
};

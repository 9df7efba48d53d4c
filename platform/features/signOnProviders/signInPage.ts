import type { Context } from 'hono';
import { html } from 'hono/html';

import type { SsoRecord } from '../../../src/protocol/singleSignOn.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { addressOf, found, invalidBody, isAdministrator } from '../../core/request.ts';
import { createSignInAttempts } from '../account/signInAttempts.ts';
import { DEMO_CERTIFICATE, DEMO_ENTRY_POINT, DEMO_ISSUER } from './demo.ts';
import { openProviders } from './table.ts';

/** A user's name at a provider: the e-mail address, the id in the directory, or what an administrator noted. */
function identityFor({ _id, isOwnEmail, useFederation }: SsoRecord, user: StoredUser): string | undefined {
  if (isOwnEmail) return user.email;
  if (useFederation) return user.federated ? (user.federationID ?? user.email) : undefined;
  return user.sso?.find(({ ssoID }) => ssoID === _id)?.value;
}

const page = ({ type, metadata, isOwnEmail }: SsoRecord, identity: string, refusal = '') =>
  html`<!doctype html>
    <html lang="en">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>${metadata.readableName}</title>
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
      <form method="post" action="/auth/${type}/${metadata.name}/confirm">
        <h1>${metadata.readableName}</h1>
        <label
          >${isOwnEmail ? 'E-mail' : `User (${metadata.matchingIdentifier})`}
          <input name="identity" value="${identity}" autocomplete="username" required
        /></label>
        <label
          >Password <input name="password" type="password" autocomplete="current-password" autofocus required
        /></label>
        <p role="alert">${refusal}</p>
        <button>Sign in</button>
      </form>
    </html>`;

/**
 * Stands in for all providers. A person with an account here whom the provider knows signs in with that account's
 * password.
 */
export const signInPage: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const providers = openProviders(records);
  const signInAttempts = platform.service(createSignInAttempts);

  const active = () => providers.all().filter((provider) => provider.active);

  function providerOf(c: Context): SsoRecord {
    const { type, name } = c.req.param();
    return found(active().find((provider) => provider.type === type && provider.metadata.name === name));
  }

  function showSignIn(c: Context) {
    const provider = providerOf(c);
    // The form names somebody to try it with.
    const federated = records.users.all().find((user) => user.federated && !user.inactiveSince);
    return c.html(page(provider, (federated && identityFor(provider, federated)) ?? ''));
  }

  route('GET /api/sso/active', () => ({
    ssos: active().map(({ type, metadata: { name, readableName } }) => ({ type, name, readableName })),
    onlySSO: false,
    cordovaPrompt: true,
  }));
  route('GET /auth/:type/:name/login', showSignIn);
  // A page that answers a form can't be shown again: Back would end on the browser's own error.
  route('POST /auth/:type/:name/login', (c) => c.redirect(c.req.path, 303));

  route('POST /auth/:type/:name/confirm', async (c) => {
    const provider = providerOf(c);
    const form = await c.req.parseBody().catch(() => undefined);
    if (typeof form?.identity !== 'string' || typeof form.password !== 'string') throw invalidBody();
    const identity = addressOf({ email: form.identity });
    const user = records.users
      .all()
      .find((user) => !user.inactiveSince && identityFor(provider, user)?.toLowerCase() === identity);
    const refuse = (why: string) => c.html(page(provider, identity, why), 403);

    const attempted = user?.email ?? identity;
    const { isRight, blockTime } = await signInAttempts.attempt(c, attempted, form.password, user?.password);
    if (blockTime > 0) return refuse('Too many attempts. Please try again later.');
    if (!identity || !user || !isRight) return refuse('User or password is wrong.');
    if (isAdministrator(user) && !provider.adminsAllowed) {
      return refuse('Administrators cannot sign in this way.');
    }
    const { type, metadata } = provider;
    const token = signIns.begin(user, c.req.header('User-Agent'), { type, name: metadata.name });
    return c.redirect(`/?access_token=${token}`, 303);
  });

  // This stand-in remembers nobody, so there is nothing to end.
  route('GET /auth/:type/:name/logout/idp', (c) => c.text('Signed out'));

  route('GET /auth/provider/metadata', (c) => {
    c.header('Content-Type', 'application/samlmetadata+xml');
    return c.body(`<?xml version="1.0"?>
<md:EntityDescriptor xmlns:md="urn:oasis:names:tc:SAML:2.0:metadata" entityID="${DEMO_ISSUER}">
  <md:IDPSSODescriptor protocolSupportEnumeration="urn:oasis:names:tc:SAML:2.0:protocol">
    <md:KeyDescriptor use="signing">
      <ds:KeyInfo xmlns:ds="http://www.w3.org/2000/09/xmldsig#">
        <ds:X509Data><ds:X509Certificate>${DEMO_CERTIFICATE}</ds:X509Certificate></ds:X509Data>
      </ds:KeyInfo>
    </md:KeyDescriptor>
    <md:SingleSignOnService
      Binding="urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect" Location="${DEMO_ENTRY_POINT}"/>
  </md:IDPSSODescriptor>
</md:EntityDescriptor>
`);
  });
};

import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { SsoChanges } from '../../../src/protocol/singleSignOn.ts';
import { request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';
import { endOfCertificate } from './certificate.ts';
import { DEMO_CERTIFICATE } from './demo.ts';
import { readProviderDocument } from './providerDocument.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
let admin: string;
beforeAll(async () => {
  platform = await startPlatform();
  admin = await signIn(platform, 'admin');
});
afterAll(() => platform.close());

const change = (sso: SsoChanges, id = 'company') =>
  restOf(platform, admin)('PUT /api/sso/:id', { id, body: { sso } });

const enter = (identity: string, password = 'demo') =>
  fetch(`${platform.address}/auth/oidc/company/confirm`, {
    method: 'POST',
    body: new URLSearchParams({ identity, password }),
    redirect: 'manual',
  });

test('a single sign-on comes back with a token and is told to the client', async () => {
  expect((await request(platform, '/auth/oidc/company/login')).data).toContain('company@example.com');
  expect((await request(platform, '/auth/saml/partners/login')).status).toBe(404);
  expect((await enter('company@example.com', 'wrong')).status).toBe(403);
  const address = (await enter('company@example.com')).headers.get('Location')!;
  const token = new URLSearchParams(address.slice(2)).get('access_token')!;
  const check = await restOf(platform, token)('GET /auth/local/checkLogin');
  expect(check.ssoInfo).toEqual({ type: 'oidc', name: 'company' });
});

test('the client opens the sign-in page by a form, and Back leads to it once more', async () => {
  const address = `${platform.address}/auth/oidc/company/login`;
  const { status, headers } = await fetch(address, { method: 'POST', redirect: 'manual' });
  expect([status, headers.get('Location')]).toEqual([303, '/auth/oidc/company/login']);
});

test.each([
  [{ useFederation: true, isOwnEmail: false }, 'technician@example.com', 403],
  [{ useFederation: false, isOwnEmail: true }, 'technician@example.com', 303],
  [{ useFederation: false, isOwnEmail: false }, 'technician@example.com', 403],
  [{ useFederation: false, isOwnEmail: false }, '', 403],
  [{ useFederation: false, isOwnEmail: true }, 'admin@example.com', 403],
  [{ useFederation: false, isOwnEmail: true, adminsAllowed: true }, 'admin@example.com', 303],
])('with %j "%s" gets %i', async (changes, identity, status) => {
  await change(changes);
  expect((await enter(identity)).status).toBe(status);
});

test('a change leaves the rest as it was, and the client secret is told to nobody', async () => {
  await change({ metadata: { readableName: 'Our <b>people</b>' } });
  const list = await restOf(platform, admin)('GET /api/sso');
  expect(list[0]!.metadata).toMatchObject({ name: 'company', readableName: 'Our <b>people</b>' });
  expect(JSON.stringify(list)).not.toContain('Secret');
  expect((await request(platform, '/auth/oidc/company/login')).data).not.toContain('<b>');

  const body = { sso: { metadata: { name: 'partners' } } };
  const answer = await request(platform, '/api/sso/company', { method: 'PUT', token: admin, body });
  expect(answer.status).toBe(400);
  const token = await signIn(platform, 'expert');
  expect((await request(platform, '/api/sso', { token })).status).toBe(403);
});

test('reads a certificate with and without its first and last line', () => {
  const file = `-----BEGIN CERTIFICATE-----\n${DEMO_CERTIFICATE}\n-----END CERTIFICATE-----\n`;
  const end = endOfCertificate(file);
  expect(new Date(end).getUTCFullYear()).toBe(2056);
  expect([endOfCertificate(DEMO_CERTIFICATE, end), endOfCertificate('none')]).toEqual([-1, -2]);
});

test('a provider document is fetched, and what is none is told in words', async () => {
  const read = (url: string) => restOf(platform, admin)('POST /api/sso/metadata', { body: { url } });
  expect(await read(`${platform.address}/auth/provider/metadata`)).toEqual({
    entity: 'https://sign-in.example.com/saml',
    publicCert: DEMO_CERTIFICATE,
    entryPoint: 'https://sign-in.example.com/saml/login',
  });
  expect(await read(`${platform.address}/api/sso/active`)).toEqual({
    error: 'There is no metadata of an identity provider at this address.',
  });
  expect(await read(`${platform.address}/api/nothing`)).toEqual({
    error: 'The address answers with the error 404.',
  });
  expect(await read('file:///etc/passwd')).toEqual({
    error: '"file:///etc/passwd" is no address of the web.',
  });
});

test('takes the signing certificate and the address for redirects', () => {
  const xml = `<EntityDescriptor entityID='a'><KeyDescriptor use="encryption"><X509Certificate>no</X509Certificate>
    </KeyDescriptor><KeyDescriptor><X509Certificate> y
    es </X509Certificate></KeyDescriptor>
    <SingleSignOnService Binding="urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect" Location="http://a/?b=1&amp;c=2"/>
    <SingleSignOnService Binding="urn:oasis:names:tc:SAML:2.0:bindings:HTTP-POST" Location="http://post"/>`;
  expect(readProviderDocument(xml)).toEqual({
    entity: 'a',
    publicCert: 'yes',
    entryPoint: 'http://a/?b=1&c=2',
  });
});

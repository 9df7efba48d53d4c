import { randomUUID } from 'node:crypto';

import type { SsoRecord } from '../../../src/protocol/singleSignOn.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { webAddress } from '../../core/outgoing.ts';
import { administrator, found } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { endOfCertificate } from './certificate.ts';
import { fetchProviderDocument } from './providerDocument.ts';
import { openProviders } from './table.ts';

const FORM = {
  type: 'text',
  active: 'flag',
  isOwnEmail: 'flag',
  useFederation: 'flag',
  adminsAllowed: 'flag',
  metadata: {
    name: 'text',
    readableName: 'text',
    matchingIdentifier: 'text',
    entityID: 'text',
    idpMetadata: 'text',
    publicIDPCert: 'text',
    oidcClientId: 'text',
    oidcSecretId: 'text',
    oidcScope: 'text',
    oidcAcrValues: 'text',
  },
  options: { entryPoint: 'text', issuer: 'text', identifierFormat: 'text' },
} as const;

const BLANK: Omit<SsoRecord, '_id'> = {
  type: '',
  active: false,
  isOwnEmail: false,
  useFederation: false,
  adminsAllowed: false,
  metadata: { name: '', readableName: '', matchingIdentifier: '' },
  options: { entryPoint: '' },
};

/** The known fields that were sent. */
function sentOf<Form extends object>(form: Form, sent: Shaped<Form> | null | undefined) {
  const names = Object.keys(form) as (keyof Form & keyof Shaped<Form>)[];
  return Object.fromEntries(names.map((name) => [name, sent?.[name]]).filter(([, value]) => value != null));
}

function merge<Provider extends Omit<SsoRecord, '_id'>>(
  provider: Provider,
  changes: Shaped<typeof FORM>,
): Provider {
  const { metadata, options, ...own } = FORM;
  return {
    ...provider,
    ...sentOf(own, changes),
    metadata: { ...provider.metadata, ...sentOf(metadata, changes.metadata) },
    options: { ...provider.options, ...sentOf(options, changes.options) },
  };
}

/** The client secret stays here, and the certificate tells how long it holds. */
function listed(provider: SsoRecord): SsoRecord {
  const { oidcSecretId: _, ...metadata } = provider.metadata;
  const isSaml = provider.type === 'saml';
  return {
    ...provider,
    metadata: isSaml
      ? { ...metadata, IDPCertValid: endOfCertificate(metadata.publicIDPCert ?? '') }
      : metadata,
  };
}

/** The providers of single sign-on, as administrators keep them. */
export const signOnProviders: ApiFamily = (route, platform) => {
  const providers = openProviders(platform.records);

  function check({ _id, type, metadata, options }: SsoRecord) {
    const { name, readableName, matchingIdentifier } = metadata;
    demand(type === 'saml' || type === 'oidc');
    demand(/^[A-Za-z0-9]+$/.test(name) && readableName.trim() && matchingIdentifier.trim());
    demand(webAddress(options.entryPoint));
    demand(!providers.all().some((other) => other._id !== _id && other.metadata.name === name));
  }

  route('GET /api/sso', (c) => {
    administrator(c, platform);
    return providers.all().map(listed);
  });

  route('POST /api/sso', { who: administrator, body: FORM }, (c, { body }) => {
    const provider = merge({ _id: randomUUID(), ...BLANK }, body);
    check(provider);
    return new Instead(c.json(listed(providers.save(provider)), 201));
  });

  route('POST /api/sso/metadata', { who: administrator, body: { url: 'text' } }, (_, { body: { url } }) =>
    fetchProviderDocument(url ?? ''),
  );

  route(
    'PUT /api/sso/:id',
    { who: administrator, body: { sso: FORM, active: 'flag' } },
    (c, { body: { sso, active } }) => {
      const stored = found(providers.get(c.req.param('id')));
      const provider = merge(stored, sso ?? { active });
      check(provider);
      providers.save(provider);
    },
  );

  route('DELETE /api/sso/:id', (c) => {
    administrator(c, platform);
    providers.remove(c.req.param('id'));
    return new Instead(c.body(null, 204));
  });
};

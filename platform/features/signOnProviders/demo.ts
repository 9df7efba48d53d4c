import type { SsoRecord } from '../../../src/protocol/singleSignOn.ts';
import type { Records } from '../../core/records.ts';
import { openProviders } from './table.ts';

/** Signs for nobody: its private half was thrown away. */
export const DEMO_CERTIFICATE =
  'MIIBkzCCATmgAwIBAgIUKS2Offw25E1jVNlE2mO39NSNh6wwCgYIKoZIzj0EAwIwHjEcMBoGA1UEAwwTc2lnbi1pbi5leGFtcGxlLmNvbTAgFw0yNjEyMjYyMTMzNTJaGA8yMDU2MTIxODIxMzM1MlowHjEcMBoGA1UEAwwTc2lnbi1pbi5leGFtcGxlLmNvbTBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABK5ZV+PPUeItZGqPcZUlc8pBIZ4tFn9UTO/Er0urvcT+iMa3YQcLViu5wSXGiWzcg+PlFX7aHGvq9YOuiZn5RTOjUzBRMB0GA1UdDgQWBBSqIdswFBtFPTuA4lk+FLW8m1CGCzAfBgNVHSMEGDAWgBSqIdswFBtFPTuA4lk+FLW8m1CGCzAPBgNVHRMBAf8EBTADAQH/MAoGCCqGSM49BAMCA0gAMEUCIQDg4yscV3F401D2lEch8kHNnAS0FyBWt47QOV2+IL1rHAIgaq77vPPilo76h6XKI/VV67JCxZzTN93nSrWeR58PMWA=';

export const DEMO_ENTRY_POINT = 'https://sign-in.example.com/saml/login';
export const DEMO_ISSUER = 'https://sign-in.example.com/saml';

const PROVIDERS: SsoRecord[] = [
  {
    _id: 'company',
    type: 'oidc',
    active: true,
    isOwnEmail: false,
    useFederation: true,
    adminsAllowed: false,
    metadata: {
      name: 'company',
      readableName: 'Company account',
      matchingIdentifier: 'sub',
      oidcClientId: 'remote-assistance',
      oidcSecretId: 'demo',
      oidcScope: 'openid',
      oidcAcrValues: '',
    },
    options: { entryPoint: 'https://sign-in.example.com/authorize' },
  },
  {
    _id: 'partners',
    type: 'saml',
    active: false,
    isOwnEmail: true,
    useFederation: false,
    adminsAllowed: false,
    metadata: {
      name: 'partners',
      readableName: 'Partner account',
      matchingIdentifier: 'nameID',
      entityID: DEMO_ISSUER,
      idpMetadata: '',
      publicIDPCert: DEMO_CERTIFICATE,
    },
    options: {
      entryPoint: DEMO_ENTRY_POINT,
      issuer: 'remote-assistance',
      identifierFormat: 'urn:oasis:names:tc:SAML:1.1:nameid-format:emailAddress',
    },
  },
];

export function addDemoProviders(records: Records) {
  const providers = openProviders(records);
  for (const provider of PROVIDERS) providers.save(provider);
}

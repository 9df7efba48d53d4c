import type { Group, Switch, TextField } from './rules.ts';

interface Row {
  /** Stands as it is in every language. */
  label: string;
  /** The row is only shown for providers of this type. */
  type?: 'saml' | 'oidc';
}

export interface TextRow extends Row {
  group: Group;
  field: TextField;
  /** The end of its text key. */
  placeholder: string;
  isRequired?: boolean;
  isUnique?: boolean;
  isAddress?: boolean;
  isSecret?: boolean;
  isLong?: boolean;
}

interface SwitchRow extends Row {
  toggles: Switch;
}

type SpecialRow = Row & { shows: 'identifierFormat' | 'fetchButton' };

/** The form from top to bottom. */
export const FORM_ROWS: (TextRow | SwitchRow | SpecialRow)[] = [
  { label: 'Active:', toggles: 'active' },
  {
    label: 'Loginname: *',
    group: 'metadata',
    field: 'readableName',
    placeholder: 'saml.readableName',
    isRequired: true,
    isUnique: true,
  },
  {
    label: 'API-Name: *',
    group: 'metadata',
    field: 'name',
    placeholder: 'saml.name',
    isRequired: true,
    isUnique: true,
  },
  {
    label: 'Issuer: *',
    type: 'saml',
    group: 'options',
    field: 'issuer',
    placeholder: 'saml.issuer',
    isRequired: true,
  },
  { label: 'IdentifierFormat:', type: 'saml', shows: 'identifierFormat' },
  {
    label: 'Outgoing Claim: *',
    group: 'metadata',
    field: 'matchingIdentifier',
    placeholder: 'saml.matchingIdentifier',
    isRequired: true,
  },
  { label: 'User Email is same as Outgoing Claim value:', toggles: 'isOwnEmail' },
  { label: 'Use Federation as Outgoing Claim value:', toggles: 'useFederation' },
  { label: 'Allow Admins to Login via SSO:', toggles: 'adminsAllowed' },
  {
    label: 'IDP Metadata (URL):',
    type: 'saml',
    group: 'metadata',
    field: 'idpMetadata',
    placeholder: 'saml.idpMetadata',
    isAddress: true,
  },
  { label: '', type: 'saml', shows: 'fetchButton' },
  {
    label: 'IDP EntryPoint (URL): *',
    type: 'saml',
    group: 'options',
    field: 'entryPoint',
    placeholder: 'saml.entryPoint',
    isRequired: true,
    isAddress: true,
  },
  {
    label: 'EntryPoint (URL): *',
    type: 'oidc',
    group: 'options',
    field: 'entryPoint',
    placeholder: 'oidc.entryPoint',
    isRequired: true,
    isAddress: true,
  },
  {
    label: 'Client ID: *',
    type: 'oidc',
    group: 'metadata',
    field: 'oidcClientId',
    placeholder: 'oidc.clientID',
    isRequired: true,
  },
  {
    label: 'Secret ID: *',
    type: 'oidc',
    group: 'metadata',
    field: 'oidcSecretId',
    placeholder: 'oidc.secretID',
    isRequired: true,
    isSecret: true,
  },
  {
    label: 'Scope: *',
    type: 'oidc',
    group: 'metadata',
    field: 'oidcScope',
    placeholder: 'oidc.scope',
    isRequired: true,
  },
  {
    label: 'ACR Values:',
    type: 'oidc',
    group: 'metadata',
    field: 'oidcAcrValues',
    placeholder: 'oidc.acrValues',
  },
  {
    label: 'IDP Issuer: *',
    type: 'saml',
    group: 'metadata',
    field: 'entityID',
    placeholder: 'saml.entityID',
    isRequired: true,
  },
  {
    label: 'IDP PublicCert: *',
    type: 'saml',
    group: 'metadata',
    field: 'publicIDPCert',
    placeholder: 'saml.publicIDPCert',
    isRequired: true,
    isLong: true,
  },
];

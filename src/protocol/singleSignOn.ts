/** An identity provider through which users sign in, as administrators keep it. */
export interface SsoRecord {
  _id: string;
  type: 'saml' | 'oidc' | '';
  /** Offered on the sign-in page. */
  active: boolean;
  /** What the provider tells of a user is the e-mail address, or the identity in the directory. */
  isOwnEmail: boolean;
  useFederation: boolean;
  adminsAllowed: boolean;
  metadata: SsoMetadata;
  options: SsoOptions;
}

export interface SsoMetadata {
  /** Part of the addresses, so it has plain letters and digits only. */
  name: string;
  /** The name on the sign-in button. */
  readableName: string;
  /** What the provider calls the user's identity. */
  matchingIdentifier: string;
  entityID?: string;
  idpMetadata?: string;
  publicIDPCert?: string;
  oidcClientId?: string;
  /** Goes to the server only. */
  oidcSecretId?: string;
  oidcScope?: string;
  oidcAcrValues?: string;
  /** When the certificates end, in ms; the server reads them. */
  ownCertValid?: number;
  /** -1 when it has expired, -2 when it is none. */
  IDPCertValid?: number;
}

export interface SsoOptions {
  entryPoint: string;
  issuer?: string;
  identifierFormat?: string;
}

/** What of a provider changes; the rest stays. */
export interface SsoChanges extends Partial<Omit<SsoRecord, '_id' | 'metadata' | 'options'>> {
  metadata?: Partial<SsoMetadata>;
  options?: Partial<SsoOptions>;
}

/** What a SAML provider's document says. */
export interface ProviderDocument {
  entity?: string;
  publicCert?: string;
  entryPoint?: string;
}

/** A user's identity at one provider. */
export interface SsoIdentity {
  ssoID: string;
  value: string;
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/sso': { answer: SsoRecord[] };
    'GET /api/sso/': { answer: SsoRecord[] };
    'POST /api/sso': { body: Omit<SsoRecord, '_id'>; answer: unknown };
    'PUT /api/sso/:id': { body: { sso: SsoChanges } | { active: false }; answer: unknown };
    'DELETE /api/sso/:id': { answer: unknown };
    /** Reads the document at an address. */
    'POST /api/sso/metadata': { body: { url: string }; answer: ProviderDocument & { error?: string } };
    /** Where the local platform's own provider takes its form, and its document. */
    'POST /auth/:type/:name/confirm': { body: FormData; answer: Document };
    'GET /auth/provider/metadata': { answer: Document };
  }
}

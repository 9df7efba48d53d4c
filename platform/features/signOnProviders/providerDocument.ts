import type { ProviderDocument } from '../../../src/protocol/singleSignOn.ts';
import { ask } from '../../core/outgoing.ts';
import { readWhole } from '../../core/readWhole.ts';

const LARGEST = 1024 * 1024;
const REDIRECT = 'urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect';

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** An attribute of a tag, by its name. */
function attributeOf(tag: string, name: string): string | undefined {
  const [, double, single] = new RegExp(`\\s${name}=(?:"([^"]*)"|'([^']*)')`).exec(tag) ?? [];
  return (double ?? single)?.replaceAll(/&(amp|lt|gt|quot|apos);/g, (_, sign: string) => SIGNS[sign]!);
}

/** What a provider's SAML document says of it: its name, where users sign in, and the certificate that it signs with. */
export function readProviderDocument(xml: string): ProviderDocument {
  const found: ProviderDocument = {};
  let use: string | undefined;
  for (const piece of xml.split('<')) {
    const end = piece.indexOf('>');
    const tag = piece.slice(0, end);
    const name = /^(?:[\w-]{1,64}:)?(\w{1,64})/.exec(tag)?.[1];
    if (name === 'EntityDescriptor') found.entity ??= attributeOf(tag, 'entityID');
    if (name === 'KeyDescriptor') use = attributeOf(tag, 'use');
    if (name === 'X509Certificate' && use !== 'encryption') {
      found.publicCert ??= piece.slice(end + 1).replaceAll(/\s/g, '');
    }
    if (name === 'SingleSignOnService') {
      const address = attributeOf(tag, 'Location');
      if (!found.entryPoint || attributeOf(tag, 'Binding') === REDIRECT) found.entryPoint = address;
    }
  }
  return found;
}

async function textAt(address: string): Promise<string> {
  const { body, ok, status } = await ask(address);
  if (!ok) throw new Error(`The address answers with the error ${status}.`);
  if (!body) return '';
  const tooLarge = () => new Error('The document is larger than 1 MB.');
  return (await readWhole(body, LARGEST, tooLarge)).toString();
}

/** The document at an address, or in words why it can't be had. */
export async function fetchProviderDocument(address: string): Promise<ProviderDocument & { error?: string }> {
  try {
    const found = readProviderDocument(await textAt(address));
    return found.entity ? found : { error: 'There is no metadata of an identity provider at this address.' };
  } catch (error) {
    // What the network says ("fetch failed") helps nobody.
    const isOwn = error instanceof Error && error.constructor === Error;
    return { error: isOwn ? error.message : 'The address could not be reached.' };
  }
}

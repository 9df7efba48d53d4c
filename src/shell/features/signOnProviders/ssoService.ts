import type { SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import type { Shell } from '../../core/shell.ts';
import { ownCertValidOf } from './rules.ts';

/** The providers of single sign-on as administrators keep them. */
export function createSsoService({ http, logger }: Pick<Shell, 'http' | 'logger'>) {
  /** Nobody can sign in with an expired certificate of our own. */
  const mustEnd = (provider: SsoRecord) =>
    provider.type === 'saml' && provider.active && ownCertValidOf(provider) === -1;

  const getSSOs = (signal?: AbortSignal) => http.call('GET /api/sso', { signal });

  return {
    getSSOs,
    /** One list for one visit: providers whose certificate has expired are switched off, each tried once. */
    listing() {
      const tried = new Set<string>();
      return async function list(signal?: AbortSignal): Promise<SsoRecord[]> {
        const ssos = await getSSOs(signal);
        const ending = ssos.filter((provider) => mustEnd(provider) && !tried.has(provider._id));
        for (const { _id } of ending) tried.add(_id);
        const ends = ending.map(({ _id: id }) =>
          http.call('PUT /api/sso/:id', { id, body: { active: false } }),
        );
        const results = await Promise.allSettled(ends);
        for (const { status } of results) if (status === 'rejected') logger.error('SSO: still active.');
        if (results.some(({ status }) => status === 'fulfilled')) return list(signal);
        return ssos.map((provider) => (mustEnd(provider) ? { ...provider, active: false } : provider));
      };
    },
    async saveChangedSSO(id: string, sso: SsoChanges) {
      await http.call('PUT /api/sso/:id', { id, body: { sso } });
    },
    async saveCreatedSSO(body: Omit<SsoRecord, '_id'>) {
      await http.call('POST /api/sso', { body });
    },
    async deleteSSO(id: string) {
      await http.call('DELETE /api/sso/:id', { id });
    },
    readMetadataFromURL: (url: string, signal?: AbortSignal) =>
      http.call('POST /api/sso/metadata', { body: { url }, signal }),
  };
}

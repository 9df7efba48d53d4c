import type { Plugin } from 'vite';

/**
 * The library for sorting by drag uses far more of react-redux than the app does. As one module, all of that would
 * load with every embedded page; so the library gets a copy of its own, which comes with it.
 */
export const ownCopy = (): Plugin => ({
  name: 'own-copy',
  apply: 'build',
  enforce: 'pre',
  resolveId: {
    filter: { id: /^(?:react-)?redux$/ },
    async handler(source, importer) {
      if (!importer?.includes('/@hello-pangea/dnd/')) return null;
      const shared = await this.resolve(source, importer);
      return shared && { ...shared, id: `${shared.id}?sorting` };
    },
  },
});

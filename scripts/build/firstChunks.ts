import type { Plugin, Rolldown } from 'vite';

const SHELL = '/src/shell/';
const FIRST_PAGE = '/src/shell/main.ts';

/**
 * A module goes into the first file whose users all need it. Only the shell's own files take code of the shell: the first
 * page has two, for the smaller ones are compiled while the largest still arrives.
 */
const FILES = [
  { name: 'react', users: [FIRST_PAGE, '/src/ui/viewer/pdfPage/start.tsx'] },
  { name: 'common', users: [FIRST_PAGE] },
  { name: 'core', users: [FIRST_PAGE], folder: `${SHELL}core/` },
  { name: 'shell', users: [FIRST_PAGE], folder: SHELL },
  { name: 'dialogParts', users: ['/src/shell/features/devices/SelectMediaDevices.tsx'] },
  { name: 'deviceDialog', users: ['/src/shell/features/devices/SelectMediaDevices.tsx'], folder: SHELL },
];

/** The module itself, and all that can't run without it. */
function dependents(id: string, graph: Rolldown.ChunkingContext): string[] {
  const found = new Set([id]);
  for (const next of found) {
    for (const importer of graph.getModuleInfo(next)?.importers ?? []) found.add(importer);
  }
  return [...found];
}

const groups = FILES.map<Rolldown.CodeSplittingGroup>(({ name, users, folder }) => ({
  debugName: name,
  test: (id) => (folder ? id.includes(folder) : !id.includes(SHELL)),
  name(id, graph) {
    const all = dependents(id, graph);
    return users.every((user) => all.some((dependent) => dependent.endsWith(user))) ? name : null;
  },
}));

/**
 * Chrome and Edge compile all of a script that begins so while it still arrives, and beside the page. Otherwise the
 * page would wait for each function as it first runs, which takes a cheap phone a tenth of its start.
 */
const COMPILE_AHEAD = '//# allFunctionsCalledOnLoad';
const names = new Set(FILES.map(({ name }) => name));

/**
 * Packs what the first page shares with other screens into a few files. Left alone, the bundler makes one for each
 * set of users: a dozen of some hundred bytes, for which a browser's six connections take turns.
 */
export const firstChunks = (): Plugin => ({
  name: 'first-chunks',
  outputOptions: (options) => ({ ...options, codeSplitting: { groups } }),
  generateBundle: {
    // The mark must stay in the first line.
    order: 'post',
    handler(_, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && names.has(file.name)) file.code = `${COMPILE_AHEAD}\n${file.code}`;
      }
    },
  },
});

import { basename } from 'node:path';

import { build, type Plugin, type Rolldown } from 'vite';

import type { FirstFiles } from '../../src/shell/core/start/firstNeeds.ts';

type Chunk = Rolldown.OutputChunk;

/** What the shell loads on first use, but needs for its first page; without the files that the page names anyway. */
function firstFiles(bundle: Rolldown.OutputBundle, page: Chunk): FirstFiles {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const needs = (chunk: Chunk, files = new Set<string>()) => {
    if (files.has(chunk.fileName)) return files;
    for (const name of [chunk.fileName, ...(chunk.viteMetadata?.importedCss ?? [])]) files.add(name);
    for (const next of chunks) if (chunk.imports.includes(next.fileName)) needs(next, files);
    return files;
  };
  const named = needs(page);
  const filesOf = (source: string) => {
    const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(source)));
    if (!chunk) throw new Error(`The first page is said to need ${source}, but the build has no such file`);
    return [...needs(chunk)].filter((name) => !named.has(name)).map((name) => `/${name}`);
  };
  const tables = chunks
    .flatMap(({ moduleIds }) => moduleIds)
    .filter((id) => /\/src\/shell\/texts\/\w+\.json\?first$/.test(id));

  return {
    texts: Object.fromEntries(tables.map((table) => [basename(table, '.json?first'), filesOf(table)])),
    deviceDialog: filesOf('/src/shell/features/devices/SelectMediaDevices.tsx'),
  };
}

async function scriptFor(files: FirstFiles): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: { FIRST_FILES: JSON.stringify(files) },
    build: {
      write: false,
      target: 'es2022',
      rolldownOptions: { input: 'src/shell/core/start/askAhead.ts', output: { format: 'iife' } },
    },
  });
  if (!('output' in built)) throw new Error('The script that asks ahead was not built');
  return built.output[0].code;
}

/** Lets the shell's page ask for what comes next together with its first scripts, not in rounds after them. */
export function askAhead(): Plugin {
  return {
    name: 'ask-ahead',
    // The phone apps ship the files themselves.
    apply: (_, { command, mode }) => command === 'build' && mode !== 'phone',
    transformIndexHtml: {
      order: 'post',
      async handler(html, { path, bundle, chunk }) {
        if (path !== '/index.html' || !bundle || !chunk) return html;
        const children = await scriptFor(firstFiles(bundle, chunk));
        // Ahead of the style sheets, for which every later script waits; an "async" one comes after the first scripts.
        return html.replace('<link', () => `<script>${children}</script>\n    <link`);
      },
    },
  };
}

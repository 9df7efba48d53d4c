import { readFileSync } from 'node:fs';

import type { HtmlTagDescriptor, Plugin } from 'vite';

/** An installation may write a token of its own over this one, in the built page. */
const SPARE_TOKEN = '###plan-b-token###';
const STYLE_SHEET = 'assets/css/custom.css';

/** Puts a build's origin-trial tokens and its own style sheet into the shell's page. */
export function ownPage(): Plugin {
  let settings: Record<string, string | undefined> = {};
  return {
    name: 'own-page',
    apply: 'build',
    configResolved({ env }) {
      settings = env;
    },
    generateBundle() {
      const file = settings.VITE_STYLE_SHEET;
      if (file) this.emitFile({ type: 'asset', fileName: STYLE_SHEET, source: readFileSync(file) });
    },
    transformIndexHtml: {
      order: 'post',
      handler(_, { path }) {
        if (path !== '/index.html') return [];
        const tokens = [...(settings.VITE_ORIGIN_TRIALS?.match(/[^\s,]+/g) ?? []), SPARE_TOKEN];
        const tags: HtmlTagDescriptor[] = tokens.map((content) => ({
          tag: 'meta',
          attrs: { 'http-equiv': 'origin-trial', content },
          injectTo: 'head',
        }));
        // In the body, it also wins over the styles that later screens add to the head.
        if (settings.VITE_STYLE_SHEET) {
          tags.push({ tag: 'link', attrs: { rel: 'stylesheet', href: STYLE_SHEET }, injectTo: 'body' });
        }
        return tags;
      },
    },
  };
}

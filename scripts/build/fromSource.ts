import type { Connect, Plugin } from 'vite';

const PLATFORM_ANSWERS = ['/api', '/auth', '/socket.io-client', '/sip', '/assets/css'];
/** Only a build makes these, and the platform has the last one. */
const BUILT_FILES = ['/assets/licenses', '/widgets/static/assets/icons'];

/** As on the platform, every address of the widgets app without a file's name opens its page. */
const widgetsPage: Connect.NextHandleFunction = (request, _, next) => {
  const [path = ''] = (request.url ?? '').split('?');
  if (/^\/widgets(\/|$)/.test(path) && !/\.\w+$/.test(path)) request.url = '/widgets/index.html';
  next();
};

/** A worker that keeps nothing: there are no built files to keep. */
const idleWorker: Connect.SimpleHandleFunction = (_, response) => {
  response.writeHead(200, { 'Content-Type': 'text/javascript', 'Service-Worker-Allowed': '/widgets/' }).end();
};

/** What pages need while they are served from their source, beside the platform that `PLATFORM` names. */
export function fromSource(pages: string[]): Plugin {
  return {
    name: 'from-source',
    apply: 'serve',
    config() {
      // The platform names the media server after the host that was asked, so that header stays as it is.
      const platform = { target: process.env.PLATFORM ?? 'http://127.0.0.1:8080', ws: true };
      const paths = [...PLATFORM_ANSWERS, ...BUILT_FILES];
      return {
        // A library that is met late reloads the page and ends its call: those of unused kit pieces count, too.
        optimizeDeps: { entries: [...pages, 'src/ui/**/*.tsx', '!**/*.test.*'] },
        server: {
          host: '127.0.0.1',
          proxy: Object.fromEntries(paths.map((path) => [`^${path}([/?]|$)`, platform])),
        },
      };
    },
    configResolved({ logger }) {
      // Every page that is closed or reloaded drops its sockets; the proxy would call that an error.
      const { error } = logger;
      logger.error = (message, options) => {
        if (!message.includes('ws proxy')) error(message, options);
      };
    },
    configureServer({ middlewares }) {
      middlewares.use(widgetsPage).use('/static/pwa/service-worker.js', idleWorker);
    },
    // Every icon there is: a build cuts the font to those in use.
    transformIndexHtml: () => [
      { tag: 'link', attrs: { rel: 'stylesheet', href: '/node_modules/material-icons/iconfont/filled.css' } },
    ],
  };
}

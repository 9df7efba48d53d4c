import type { Plugin } from 'vite';

/** What the head of the page needs inside the phone apps, where it is a file beside the host's bridge script. */
const HEAD = `
    <meta http-equiv="Content-Security-Policy" content="default-src * gap://ready blob: noxa:; style-src * 'unsafe-inline'; connect-src * gap: wss://* blob:; script-src * 'unsafe-inline' 'unsafe-eval'; img-src * data: blob: android-webview-video-poster:; media-src * blob:; worker-src * blob:; child-src * gap://ready blob:;" />
    <meta name="format-detection" content="telephone=no" />
    <meta name="msapplication-tap-highlight" content="no" />
    <meta name="viewport" content="user-scalable=no, initial-scale=1, maximum-scale=1, minimum-scale=1, height=device-height, width=device-width, viewport-fit=cover" />`;

/** `vite build --mode phone --outDir dist/phone` makes the pages that the phone apps ship. */
export function phonePage(): Plugin {
  return {
    name: 'phone-page',
    apply: (_, { mode }) => mode === 'phone',
    config: () => ({ base: './' }),
    transformIndexHtml: {
      order: 'post',
      handler(page, { path }) {
        const html = page.replace(/\s*<base [^>]*>/, '');
        if (path !== '/index.html') return html;
        return html
          .replace(/\s*<meta\s+name="viewport"[^>]*>/, HEAD)
          .replace('</body>', '  <script defer src="cordova.js"></script>\n  </body>');
      },
    },
  };
}

/**
 * Keeps the app's built files at hand: an open frame can still load its next screen when the line is poor, the server
 * away, or a newer build in the place of its own. The build writes `build` and `files` above this text.
 */
/* global build, files */

self.addEventListener('install', (event) => {
  // Where the browser can, neither pages nor files wait for this worker to wake.
  event.addRoutes?.([
    { condition: { requestMode: 'navigate' }, source: 'race-network-and-fetch-handler' },
    { condition: { urlPattern: '/assets/*' }, source: 'cache' },
  ]);
  self.skipWaiting();
  event.waitUntil(fetchFiles());
});

async function fetchFiles() {
  const cache = await caches.open(build);
  // One after the other, so that a call that begins meanwhile has the line for itself.
  for (const file of files) await cache.add(new Request(file, { priority: 'low' }));
}

self.addEventListener('activate', (event) => {
  self.clients.claim();
  event.waitUntil(forgetOldBuilds());
});

async function forgetOldBuilds() {
  const builds = await caches.keys();
  // Frames of the build before may still be open.
  await Promise.all(builds.slice(0, -2).map((old) => caches.delete(old)));
}

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (origin !== location.origin) return;
  const orFetched = (kept) => kept ?? fetch(request);
  if (pathname.startsWith('/assets/')) {
    // These names change with the content, so a file of any build is the right one.
    event.respondWith(caches.match(request).then(orFetched));
  } else if (request.mode === 'navigate') {
    event.respondWith(openPage(request));
  } else if (files.includes(pathname)) {
    event.respondWith(ofThisBuild(pathname).then(orFetched));
  }
});

const ofThisBuild = (file) => caches.match(file, { cacheName: build });

/** In ms. The shell gives up a frame that has not opened after 15 s. */
const PATIENCE = 5000;

/** The server's page goes first, for it fits the shell around it; the kept one stands in while the server is away. */
async function openPage(request) {
  const asked = fetch(request).catch(() => Response.error());
  const silence = new Promise((resolve) => setTimeout(resolve, PATIENCE));
  const answer = await Promise.race([asked, silence]);
  if (answer && answer.type !== 'error' && answer.status < 500) return answer;
  return (await ofThisBuild('/widgets/index.html')) ?? asked;
}

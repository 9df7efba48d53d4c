/**
 * Keeps the app's built files at hand: an open frame can still load its next screen when the line is poor, the server
 * away, or a newer build in the place of its own. The build writes `build` and `files` above this text.
 */
/* global build, files */

self.addEventListener('install', (event) => {
  // Where the browser can, neither pages nor files wait for this worker to wake.
  event.addRoutes?.([
    { condition: { requestMode: 'navigate' }, source: 'network' },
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
  // Names change with the content, so a kept file is never an old one. Pages always come from the server.
  if (!new URL(request.url).pathname.startsWith('/assets/')) return;
  event.respondWith(caches.match(request).then((kept) => kept ?? fetch(request)));
});

import type { Shell } from '../../core/shell.ts';

/** What every page and dialog around a widgets screen answers. Called inside a ready hook. */
export function answerFrame(
  { auth, feature, rcMessenger, router, storage }: Shell,
  show: (route: string) => void,
): void {
  rcMessenger.send('token', { token: auth.getToken(), serviceToken: auth.getServiceToken() });
  rcMessenger.on('route', show);
  rcMessenger.on('redirect-to-dashboard', async () => {
    const page = router.current.get();
    // Whoever's sign-in has ended is on the way to the sign-in page.
    await router.settled();
    if (router.current.get() === page) feature.open(storage.features.state.default.all);
  });
}

import type { Shell } from '../../core/shell.ts';

/** What every page and dialog around a widgets screen answers. Called inside a ready hook. */
export function answerFrame(
  { auth, feature, rcMessenger, storage }: Pick<Shell, 'auth' | 'feature' | 'rcMessenger' | 'storage'>,
  show: (route: string) => void,
): void {
  rcMessenger.send('token', { token: auth.getToken(), serviceToken: auth.getServiceToken() });
  rcMessenger.on('route', show);
  rcMessenger.on('redirect-to-dashboard', () => feature.open(storage.features.state.default.all));
}

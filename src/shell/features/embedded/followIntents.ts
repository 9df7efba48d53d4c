import type { Shell } from '../../core/shell.ts';

/** While a share sheet or the camera is in front on behalf of an embedded screen, the phone's pause is no farewell. */
export function followIntents({ app, rcMessenger }: Pick<Shell, 'app' | 'rcMessenger'>): void {
  rcMessenger.on('update-app-state-intent', (news) => {
    app.state.inIntent = news?.inIntent === true;
  });
}

import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** Puts a newer set of pages on the update server, for this start of the app and the next ones. */
    publishPages(): void;
    /** The number of the set that the app has installed; 0 for the one that came with it. */
    installedPages(): number;
  }
}

/**
 * The plugin that replaces the app's pages. It tells its failures by code, first unpacks the pages that came with the
 * app, and gives a set once. What was installed loads the first page anew, whatever the person is doing.
 */
export const codeUpdate = inShell(() => {
  type Done = (failure: { code: number; description: string } | null, answer?: object) => void;
  const [PUBLISHED, INSTALLED, UNPACKED] = ['publishedPages', 'installedPages', 'unpackedPages'];
  const read = (name: string) => Number(localStorage.getItem(name));
  const fail = (done: Done, code: number, description: string) => done({ code, description });
  let fetched = 0;

  window.standIns.publishPages = () => localStorage.setItem(PUBLISHED, String(read(PUBLISHED) + 1));
  window.standIns.installedPages = () => read(INSTALLED);
  Object.assign(window, {
    chcp: {
      getVersionInfo: (done: Done) =>
        setTimeout(done, 0, null, {
          currentWebVersion: String(read(INSTALLED)),
          appVersion: '4.4.0',
          buildVersion: '40',
        }),
      fetchUpdate(done: Done) {
        if (!read(UNPACKED)) {
          localStorage.setItem(UNPACKED, '1');
          return void setTimeout(fail, 0, done, -18, 'Assets are not installed yet');
        }
        const newest = read(PUBLISHED);
        if (newest <= Math.max(fetched, read(INSTALLED)))
          return void setTimeout(fail, 50, done, 2, 'Nothing to update');
        setTimeout(() => {
          fetched = newest;
          done(null);
        }, 1000);
      },
      installUpdate(done: Done) {
        if (fetched <= read(INSTALLED)) return void setTimeout(fail, 0, done, 1, 'Nothing to install');
        setTimeout(() => {
          localStorage.setItem(INSTALLED, String(fetched));
          done(null);
          location.replace('/');
        }, 300);
      },
      configure: (_: object, done: Done) => setTimeout(done, 0, null),
      requestApplicationUpdate: (_: string, _done: () => void, declined: () => void) => setTimeout(declined),
    },
  });
});

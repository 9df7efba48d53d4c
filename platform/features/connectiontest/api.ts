import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { newToken } from '../../core/people/secrets.ts';
import { isAdministrator, signedIn } from '../../core/request.ts';
import { createIceServers } from './iceServers.ts';
import { describeReport, readReport } from './report.ts';

/** The room of the test. Its number is below those of the calls' rooms. */
const TEST_ROOM = '999';

export const connectionTest: ApiFamily = (route, platform) => {
  const { mails, media, records } = platform;
  const iceServers = platform.service(createIceServers);
  /** The password of each user's test, since many may test at the same time. */
  const passwords = new Map<string, string>();

  /** An account of the media server that opens nothing but the test room. */
  function accountOf(userId: string) {
    const username = `test-${userId}`;
    const password = passwords.get(userId) ?? newToken();
    if (!passwords.has(userId)) media.addAccount({ username, password, rooms: [TEST_ROOM] });
    passwords.set(userId, password);
    return { username, password };
  }

  route('POST /api/connectiontest/constants', async (c) => {
    const { username, password } = accountOf(signedIn(c, platform)._id);
    const host = c.req.header('Host') ?? '';
    const scheme = c.req.header('X-Forwarded-Proto') === 'https' ? 'wss' : 'ws';
    return {
      FS_TESTROOM: TEST_ROOM,
      FS_URI: `sip:${username}@${host}`,
      FS_PASSWORD: password,
      FS_WEBSOCKET: `${scheme}://${host}/sip`,
      FS_HOSTNAME: host,
      SDPSEMANTIC: 'unified-plan',
      BUNDLEPOLICE: 'max-compat',
      RTCMUXPOLICE: 'negotiate',
      ...(await iceServers.settings()),
    };
  });

  route(
    'POST /api/users/webrtctest',
    { who: signedIn, body: { result: { mail: [{}] } }, work: 50 },
    async (_, { user, body: { result } }) => {
      const report = readReport(result?.mail ?? []);
      demand(report);
      const subject = `Connection test of ${user.name}`;
      const text = describeReport(report, `${user.name} (${user.email})`);
      for (const { email, inactiveSince, ...reader } of records.users.all()) {
        if (isAdministrator({ email, ...reader }) && !inactiveSince)
          await mails.send({ to: email, subject, text });
      }
    },
  );
};

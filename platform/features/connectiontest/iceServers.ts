import { newToken } from '../../core/people/secrets.ts';
import { createStunServer } from './stunServer.ts';
import { createTurnServer } from './turnServer.ts';

const HOST = '127.0.0.1';

/** A TURN and a STUN server for the connection test, for browsers on this machine. */
export function createIceServers() {
  const account = { username: 'connectiontest', password: newToken() };
  const turn = createTurnServer(HOST, account);
  const stun = createStunServer(HOST);
  const ports = Promise.all([turn.start(), stun.start()]);
  return {
    turn,
    stun,
    async settings() {
      const [turnPort, stunPort] = await ports;
      return {
        TURN_SERVER_URL: `turn:${HOST}:${turnPort}`,
        TURN_SERVER_USERNAME: account.username,
        TURN_SERVER_PASSWORD: account.password,
        STUN_SERVER: `stun:${HOST}:${stunPort}`,
      };
    },
    async stop() {
      await ports;
      turn.stop();
      stun.stop();
    },
  };
}

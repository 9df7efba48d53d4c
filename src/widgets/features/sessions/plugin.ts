import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen, withProps } from '../../app/screen/lazyScreen.tsx';
import { guestNameSlice } from './join/guestName.ts';
import { forgetAtSignOut, remoteServiceLocalSlice } from './service/lastUsed.ts';

const joinCall = lazyScreen(() => import('./join/JoinCall.tsx'));
const remoteService = lazyScreen(() => import('./service/RemoteService.tsx'));

export default {
  routes: [
    { path: '/join/:callID?/:inviteID?', screen: joinCall, signedOut: true },
    { path: '/get-service', screen: remoteService, signedOut: true },
    { path: '/provide/:serviceId?/:servicePassword?', screen: withProps(remoteService, { provide: true }) },
  ],
  atStart: [forgetAtSignOut],
  slices: [remoteServiceLocalSlice, guestNameSlice],
} satisfies Plugin;

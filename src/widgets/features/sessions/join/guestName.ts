import { slice } from '../../../app/store/slice.ts';

/** How a guest calls themselves in the last call that they wanted into: they may come back to it by the link. */
export const guestNameSlice = slice(
  'guestName',
  { callID: '', name: '' },
  {
    'JOIN/GUEST_NAME': (_, given: { callID: string; name: string }) => given,
  },
  { saved: ['callID', 'name'] },
);

export function guestNameIn(state: object, callID: string): string {
  const given = guestNameSlice.of(state);
  return given.callID === callID ? given.name : '';
}

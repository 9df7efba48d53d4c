import type { SentAction } from '../../src/protocol/conference.ts';
import type { Person } from './person.ts';
import { isInConference, open } from './roads.ts';

declare global {
  interface Window {
    serverLine?: WebSocket;
  }
}

type Drawer = 'Chat' | 'Participants' | 'Notes';

export const drawerButton = ({ widgets }: Person, name: Drawer) =>
  widgets.getByRole('button', { name, exact: true });

export async function openDrawer(somebody: Person, name: Drawer) {
  const button = drawerButton(somebody, name);
  await button.click();
  // A notice that came or went above the call just then has moved the button away from the press.
  if ((await button.getAttribute('aria-expanded')) === 'false') await button.click();
  const drawer = somebody.widgets.getByRole('dialog', { name, exact: true });
  await drawer.locator('.conference-panel').waitFor();
  return drawer;
}

/** Opens the list of the contacts who can be rung into the call. */
export async function openInvitation(somebody: Person) {
  const drawer = await openDrawer(somebody, 'Participants');
  await drawer.getByRole('button', { name: 'Invite participant' }).click();
  await somebody.page.getByRole('dialog', { name: 'Invite a contact' }).waitFor();
}

/** Before the page opens: lets somebody speak on their own line to the server, past every button. */
async function tap({ page }: Person) {
  await page.addInitScript(() => {
    window.WebSocket = new Proxy(window.WebSocket, {
      construct(original, args) {
        const line = Reflect.construct(original, args);
        if (line.url.includes('socket.io')) window.serverLine = line;
        return line;
      },
    });
  });
  /** Call and sender, as the client itself names them. */
  let envelope = {};
  page.on('websocket', (line) =>
    line.on('framesent', ({ payload }) => {
      if (String(payload).startsWith('42["conference:action-request"'))
        [, envelope] = JSON.parse(String(payload).slice(2));
    }),
  );
  return (event: string, bodies: object[]) =>
    page.evaluate(
      (frames) => frames.forEach((frame) => window.serverLine!.send(frame)),
      bodies.map((body) => `42${JSON.stringify([event, { ...envelope, ...body }])}`),
    );
}

/** Returns the way to send actions into the call of this person. */
export async function tapLine(somebody: Person) {
  const send = await tap(somebody);
  return (actions: SentAction[]) =>
    send(
      'conference:action-request',
      actions.map((action) => ({ action: { ...action, timestamp: new Date().toISOString() } })),
    );
}

/** The answer sends a call message to the other members. */
export async function tapCallMessages(somebody: Person) {
  const send = await tap(somebody);
  return (module: string, body: unknown) =>
    send('callControl:broadcastCallMessage', [{ method: 'MESSAGE', module, body }]);
}

export const chatMessages = (count: number): SentAction[] =>
  Array.from({ length: count }, (_, place) => ({
    name: 'chat',
    params: { message: encodeURIComponent(`Message ${place + 1}`) },
    destination: 'me',
  }));

/** Leads from a fresh browser, by the link, past a member who lets the guest in. */
export async function joinAsGuest(guest: Person, name: string, link: string, member: Person) {
  await open(guest, link);
  await guest.widgets.getByRole('textbox').fill(name);
  await guest.widgets.getByRole('button', { name: 'Agree' }).click();
  await member.widgets.getByRole('button', { name: 'Accept' }).click();
  await isInConference(guest);
}

export const cameraButton = ({ widgets }: Person, pressed: boolean) =>
  widgets.getByRole('button', { name: 'Video', exact: true, pressed, disabled: false });

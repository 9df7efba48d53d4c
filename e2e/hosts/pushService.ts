import { inShell, type StandIn } from './standIn.ts';

declare global {
  interface StandIns {
    /** By this the push service knows the phone, whoever is signed in there. */
    phone: string;
    /** The person presses a button of a push message; it waits until the app listens. */
    pressPush(button: string, additionalData: object): void;
  }
}

/**
 * Documented behaviour of the push plugin: only `init` asks the person, who allows it here, and it answers once, some
 * time later. Messages that opened the app follow; who doesn't listen by then misses them.
 */
const plugin = inShell(() => {
  const listeners = new Map<string, (message: object) => void>();
  const waiting: [event: string, message: object][] = [];
  let isOpen = false;

  function deliver() {
    if (!isOpen) return;
    for (const [event, message] of waiting.splice(0)) listeners.get(event)?.(message);
  }

  window.standIns.pressPush = (button, additionalData) => {
    waiting.push([button, { additionalData }]);
    deliver();
  };
  const PushNotification = {
    hasPermission: (done: (answer: object) => void) => setTimeout(done, 0, { isEnabled: isOpen }),
    createChannel: (done: () => void) => setTimeout(done),
    init() {
      setTimeout(() => {
        isOpen = true;
        waiting.unshift(['registration', { registrationId: window.standIns.phone, registrationType: 'FCM' }]);
        deliver();
      }, 10);
      return {
        on: (event: string, listener: (message: object) => void) => void listeners.set(event, listener),
      };
    },
  };
  Object.assign(window, { PushNotification });
});

let phones = 0;
export const pushService: StandIn = async (context) => {
  await context.addInitScript(`if (window === top) window.standIns.phone = 'phone-${++phones}'`);
  await plugin(context);
};

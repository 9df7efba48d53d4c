import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** The person presses a button of a push message; it waits until the app listens. */
    pressPush(button: string, additionalData: object): void;
  }
}

export const pushService = inShell(() => {
  const listeners = new Map<string, (message: object) => void>();
  const waiting = new Map<string, object>([['registration', { id: 'stand-in', type: 'FCM' }]]);

  const deliver = () =>
    setTimeout(() => {
      for (const [event, message] of waiting) {
        if (listeners.has(event) && waiting.delete(event)) listeners.get(event)?.(message);
      }
    });

  window.standIns.pressPush = (button, additionalData) => {
    waiting.set(button, { additionalData });
    deliver();
  };
  const PushNotification = {
    hasPermission: (done: (answer: object) => void) => done({ isEnabled: true }),
    createChannel: (done: () => void) => done(),
    init: () => ({
      on(event: string, listener: (message: object) => void) {
        listeners.set(event, listener);
        deliver();
      },
    }),
  };
  Object.assign(window, { PushNotification });
});
